// What the presets `sanitizers` and `threads` needn't report, since it lies inside libraries.

#if __has_feature(address_sanitizer)
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus-1\nleak:libopenxr_loader\n"; }
// Freed memory is held back for a while; tests that measure what is in use leave room for this much.
extern "C" const char* __asan_default_options() { return "quarantine_size_mb=32"; }
#endif

#if __has_feature(undefined_behavior_sanitizer)
extern "C" const char* __ubsan_default_options() { return "halt_on_error=1:print_stacktrace=1"; }
#endif

#if __has_feature(thread_sanitizer)
extern "C" const char* __tsan_default_suppressions() { return "race:swrast_dri.so\n"; }
extern "C" const char* __tsan_default_options() { return "die_after_fork=0"; } // tests start programs
#endif
