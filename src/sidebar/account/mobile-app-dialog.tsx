import { Apple, Smartphone } from "lucide-react";
import { isNativeIos } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { openExternalLink } from "@/lib/links/open-link";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { Button, Dialog, ListRow } from "@/ui";

/** Whether there is a phone app to offer. The iOS app must not link to other stores. */
export function hasMobileApp(): boolean {
  return !isNativeIos() && Boolean(APP_CONFIG.androidAppUrl || APP_CONFIG.iosAppUrl);
}

/** Download links for the phone apps. */
export function MobileAppDialog({ onClose }: { readonly onClose: () => void }) {
  const { androidAppUrl, iosAppUrl } = APP_CONFIG;
  return (
    <Dialog
      title="Orvane Mobile"
      description="Your agents, sessions, and approvals on your phone or tablet."
      onClose={onClose}
      footer={
        <Button size="large" autoFocus onClick={onClose}>
          {translate("common.close")}
        </Button>
      }
    >
      {androidAppUrl && (
        <ListRow
          icon={<Smartphone />}
          label="Android"
          hint="Google Play"
          onClick={() => openExternalLink(androidAppUrl)}
        />
      )}
      {iosAppUrl && (
        <ListRow
          icon={<Apple />}
          label="iPhone and iPad"
          hint="TestFlight beta"
          onClick={() => openExternalLink(iosAppUrl)}
        />
      )}
    </Dialog>
  );
}
