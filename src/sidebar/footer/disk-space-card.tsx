import { ignored } from "@shared/errors/ignored";
import { X } from "lucide-react";
import { useEffect, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { reportIfSettingsPageFails } from "@/lib/links/open-settings-page";
import { pollEvery } from "@/lib/polling/poll-every";
import { readStoredText, writeStoredText } from "@/lib/storage/stored";
import { IconButton } from "@/ui";
import { DISK_LOW_BYTES, type DiskUsage, freeSpaceText, normalizeDiskUsage } from "./disk-space";

const DISK_CARD_DISMISSED_KEY = "orvane.diskCardDismissedAt";
const DISK_CARD_SNOOZE_MS = 24 * 60 * 60 * 1000;
const DISK_POLL_MS = 10 * 60 * 1000;

/** Warns when the drive that holds the app's data is nearly full. */
export function DiskSpaceCard() {
  const [usage, setUsage] = useState<DiskUsage>();
  const [dismissedAt, setDismissedAt] = useState(() => Number(readStoredText(DISK_CARD_DISMISSED_KEY)) || 0);
  useEffect(() => {
    const disk = desktopBridge()?.disk;
    if (!disk) return undefined;
    const readUsage = async () => setUsage(normalizeDiskUsage(await disk.usage()));
    readUsage().catch(ignored("the next poll asks again"));
    return pollEvery(readUsage, DISK_POLL_MS);
  }, []);

  if (!usage || usage.free > DISK_LOW_BYTES || Date.now() - dismissedAt < DISK_CARD_SNOOZE_MS) return null;
  function dismiss() {
    setDismissedAt(Date.now());
    writeStoredText(DISK_CARD_DISMISSED_KEY, String(Date.now()));
  }
  return (
    <div
      role="status"
      data-testid="disk-card"
      className="flex items-center gap-2.5 rounded-md py-1.5 pr-1 pl-3 inset-ring inset-ring-hairline"
    >
      <UsedShare share={1 - usage.free / usage.total} />
      <div className="min-w-0 flex-1 text-sm">
        <p>{translate("sidebar.disk.title", { free: freeSpaceText(usage) })}</p>
        <button
          type="button"
          className="text-accent-text hover:underline"
          onClick={() => reportIfSettingsPageFails(desktopBridge()?.disk?.openStorageSettings())}
        >
          {translate("sidebar.disk.freeUp")}
        </button>
      </div>
      <IconButton icon={<X />} label={translate("sidebar.disk.dismiss")} onClick={dismiss} />
    </div>
  );
}

function UsedShare({ share }: { readonly share: number }) {
  return (
    <svg viewBox="0 0 22 22" aria-hidden="true" className="-rotate-90 size-5.5 flex-none fill-none stroke-3">
      <circle cx="11" cy="11" r="9" className="stroke-raised" />
      <circle
        cx="11"
        cy="11"
        r="9"
        pathLength={100}
        strokeDasharray={`${Math.round(share * 100)} 100`}
        className="stroke-warning"
      />
    </svg>
  );
}
