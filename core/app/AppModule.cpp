#include "core/app/AppModule.h"
