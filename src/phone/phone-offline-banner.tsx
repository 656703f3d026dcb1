import { WifiOff } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { useIsOnline } from "@/lib/network/use-is-online";

/** Shown at the top of the phone's screens while the device is offline. */
export function PhoneOfflineBanner() {
  if (useIsOnline()) return null;
  return (
    <div role="status" className="flex items-center justify-center gap-2 bg-warning-tint px-4 py-2 text-ink text-sm">
      <WifiOff aria-hidden size={14} className="shrink-0 text-warning" />
      {translate("phone.offlineBanner")}
    </div>
  );
}
