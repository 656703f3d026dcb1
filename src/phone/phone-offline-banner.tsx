import { WifiOff } from "lucide-react";
import { useSyncExternalStore } from "react";
import { translate } from "@/lib/language/translate";

/** Shown at the top of the phone's screens while the device is offline. */
export function PhoneOfflineBanner() {
  const isOnline = useSyncExternalStore(watchConnection, () => navigator.onLine);
  if (isOnline) return null;
  return (
    <div role="status" className="flex items-center justify-center gap-2 bg-warning-tint px-4 py-2 text-ink text-sm">
      <WifiOff aria-hidden size={14} className="shrink-0 text-warning" />
      {translate("phone.offlineBanner")}
    </div>
  );
}

function watchConnection(changed: () => void): () => void {
  window.addEventListener("online", changed);
  window.addEventListener("offline", changed);
  return () => {
    window.removeEventListener("online", changed);
    window.removeEventListener("offline", changed);
  };
}
