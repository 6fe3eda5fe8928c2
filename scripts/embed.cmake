# Writes an assembler source that holds the given files:
#     cmake -DROOT=... -DFILES=a;b -DOUTPUT=... -DPOINTER=8 -P embed.cmake
# `POINTER` is an address's size in bytes. The browser, where it is 4, wants each thing in a section of its own.
function(section result name)
    if(POINTER EQUAL 4)
        set(${result} "    .section ${name},\"\",@\n" PARENT_SCOPE)
    else()
        set(${result} "    .section .data.rel.ro, \"aw\"\n" PARENT_SCOPE)
    endif()
endfunction()

set(data "")
set(table "")
set(count 0)
foreach(file ${FILES})
    string(LENGTH "${file}" length)
    math(EXPR length "${length} + 1")
    file(SIZE "${ROOT}/${file}" size)
    math(EXPR whole "${size} + 1")
    section(name .rodata.name${count})
    section(bytes .rodata.file${count})
    string(APPEND data "${name}name${count}:\n    .asciz \"${file}\"\n    .size name${count}, ${length}\n"
        "${bytes}file${count}:\n    .incbin \"${ROOT}/${file}\"\n    .byte 0\n    .size file${count}, ${whole}\n")
    string(APPEND table "    .${POINTER}byte name${count}, file${count}, file${count}+${size}\n")
    math(EXPR count "${count} + 1")
endforeach()
math(EXPR size "(${count} + 1) * 3 * ${POINTER}")
section(list .data.EmbeddedFiles)
set(end "")
if(POINTER EQUAL 8)
    set(end "    .section .note.GNU-stack,\"\",%progbits\n")
endif()
file(WRITE ${OUTPUT} "${data}${list}    .balign ${POINTER}\n    .globl EmbeddedFiles\nEmbeddedFiles:\n${table}"
    "    .${POINTER}byte 0, 0, 0\n    .size EmbeddedFiles, ${size}\n${end}")
