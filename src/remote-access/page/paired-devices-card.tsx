import type { PairedDevice } from "@shared/bridge/remote-access";
import { Smartphone, Trash2 } from "lucide-react";
import { currentBrand } from "@/lib/brand/brand";
import { translate } from "@/lib/language/translate";
import { IconButton, Plate, SettingsCard, SwitchRow } from "@/ui";
import type { PhonePairingController } from "../pairing/use-phone-pairing";
import { lastSeenText } from "./remote-access-texts";

interface PairedDevicesCardProps {
  readonly controller: PhonePairingController;
  readonly devices: readonly PairedDevice[];
}

export function PairedDevicesCard({ controller, devices }: PairedDevicesCardProps) {
  const subtitle =
    devices.length > 0
      ? translate("remote.devices.subtitle", { app: currentBrand().name })
      : translate("remote.devices.empty");
  return (
    <SettingsCard title={translate("remote.devices.title")} subtitle={subtitle}>
      {devices.length > 0 && (
        <ul>
          {devices.map((device) => (
            <li key={device.id} className="grid gap-3 border-t py-3 first:border-t-0 first:pt-0 last:pb-0">
              <DeviceControls controller={controller} device={device} />
            </li>
          ))}
        </ul>
      )}
    </SettingsCard>
  );
}

function DeviceControls({
  controller: { act, busy },
  device: { id, name, lastSeenAt, cloudZoravarAccess },
}: {
  readonly controller: PhonePairingController;
  readonly device: PairedDevice;
}) {
  return (
    <>
      <div className="flex items-center gap-3">
        <Plate size="medium">
          <Smartphone />
        </Plate>
        <div className="min-w-0 flex-1">
          <div className="truncate font-medium">{name}</div>
          <div className="text-ink-secondary text-sm">
            {translate("remote.devices.lastSeen", { when: lastSeenText(lastSeenAt, Date.now()) })}
          </div>
        </div>
        <IconButton
          icon={<Trash2 />}
          label={translate("remote.devices.remove", { name })}
          disabled={busy}
          onClick={() => act((companion) => companion.revoke(id))}
        />
      </div>
      <div className="pl-10">
        <SwitchRow
          title={translate("remote.devices.allowView")}
          subtitle={translate("remote.devices.allowViewDetail")}
          aria-label={translate("remote.devices.viewAria", { name })}
          checked={cloudZoravarAccess}
          busy={busy}
          onClick={() => act((companion) => companion.cloudZoravar(id, !cloudZoravarAccess))}
        />
      </div>
    </>
  );
}
