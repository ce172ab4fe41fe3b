/*
 * Turns the rows of FDT_INTERFACES into proxies by handing them to PROXY.
 */
#include "platform/fdt/Interfaces.h"

#include "platform/com/Proxy.h"

namespace dtm {

FDT_INTERFACES(PROXY);

}  // namespace dtm
