import { MonitorSmartphone } from "lucide-react";
import { useRef } from "react";
import { currentBrand } from "@/lib/brand/brand";
import { translate } from "@/lib/language/translate";
import { LoadingRows, SettingsCard, StatusTag } from "@/ui";
import { companionBridge } from "../bridges";
import { PhonePairingFlow } from "../pairing/phone-pairing-flow";
import { type PhonePairingController, usePhonePairing } from "../pairing/use-phone-pairing";
import { AdvancedOptions } from "./advanced-options";
import { PairedDevicesCard } from "./paired-devices-card";
import { pairingCardHeading, remoteAccessPill } from "./remote-access-texts";
import { TailscaleCard } from "./tailscale-card";

/** Makes this computer reachable from the user's other devices. `profileEmail` is offered for the account's sign-in. */
export function RemoteAccessPage({ profileEmail = "" }: { readonly profileEmail?: string }) {
  if (companionBridge()) return <CompanionPage profileEmail={profileEmail} />;
  return (
    <SettingsCard
      title={translate("remote.zoravarOnly.title", { app: currentBrand().name })}
      subtitle={translate("remote.zoravarOnly.subtitle")}
    />
  );
}

function CompanionPage({ profileEmail }: { readonly profileEmail: string }) {
  const controller = usePhonePairing(profileEmail);
  const pairingCard = useRef<HTMLDivElement>(null);
  const { state } = controller;
  if (!state) {
    return (
      <SettingsCard title={translate("remote.title")}>
        <LoadingRows label={translate("remote.checking")} />
      </SettingsCard>
    );
  }

  function showPairing() {
    requestAnimationFrame(() => {
      pairingCard.current?.scrollIntoView({ block: "start" });
      pairingCard.current?.focus({ preventScroll: true });
    });
  }
  const { title, detail } = pairingCardHeading(controller);
  return (
    <>
      <div ref={pairingCard} tabIndex={-1} className="rounded-lg outline-none">
        <SettingsCard title={title} subtitle={detail}>
          <div className="grid gap-4">
            <PairingStatus controller={controller} />
            <PhonePairingFlow controller={controller} variant="settings" />
          </div>
        </SettingsCard>
      </div>
      <TailscaleCard controller={controller} state={state} onPair={showPairing} />
      <PairedDevicesCard controller={controller} devices={state.devices} />
      <AdvancedOptions controller={controller} state={state} onPair={showPairing} />
    </>
  );
}

function PairingStatus({ controller: { state, hostedReady } }: { readonly controller: PhonePairingController }) {
  const pill = state && remoteAccessPill(state);
  if (!pill) return null;
  return (
    <div className="flex flex-wrap items-center justify-between gap-2">
      <StatusTag tone={pill.tone}>
        <span
          aria-hidden="true"
          className={`mr-1.5 inline-block size-1.5 rounded-full align-middle ${pill.tone ? "bg-success" : "bg-ink-tertiary"}`}
        />
        {pill.text}
      </StatusTag>
      {state.devices.length > 0 && hostedReady && (
        <span className="flex items-center gap-1.5 text-ink-secondary text-sm">
          <MonitorSmartphone className="size-3.5" />
          {translate("remote.worksAway")}
        </span>
      )}
    </div>
  );
}
