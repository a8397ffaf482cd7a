// The preferences dialog. Its six pages edit bars.nv_profiledesc; Apply and OK hand that on to the
// selected objects and to those built later. Cancel takes back nothing that was applied.
#pragma once

namespace tirva {

void DoPreferDialog();

}  // namespace tirva
