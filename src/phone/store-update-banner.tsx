import { CircleArrowDown, X } from "lucide-react";
import { useState } from "react";
import { nativePhonePlatform } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { useIsOnline } from "@/lib/network/use-is-online";
import { useObservable } from "@/lib/observable/observable";
import { installStoreUpdate, storeUpdate } from "@/lib/phone/store-update";
import { Button, IconButton } from "@/ui";

/**
 * Offers the Android app's new version. Closing it lasts until the app is opened again. On iOS, the App Store offers
 * updates itself.
 */
export function StoreUpdateBanner() {
  const { status, available: version } = useObservable(storeUpdate);
  const [isClosed, setClosed] = useState(false);
  const isUpdating = status === "updating";
  const isOnline = useIsOnline();
  const isOffered = nativePhonePlatform() === "android" && (isUpdating || status === "available");
  if (!isOffered || !isOnline || isClosed) return null;
  return (
    <div role="status" className="flex items-center gap-2 bg-accent-tint py-1 pr-1 pl-4">
      <CircleArrowDown className="text-accent-text" />
      <span className="min-w-0 flex-1">
        {version ? translate("phone.update.availableVersion", { version }) : translate("phone.update.available")}
      </span>
      <Button variant="accent" disabled={isUpdating} onClick={installStoreUpdate}>
        {translate(isUpdating ? "phone.update.updating" : "phone.update.action")}
      </Button>
      <IconButton icon={<X />} label={translate("phone.update.later")} onClick={() => setClosed(true)} />
    </div>
  );
}
