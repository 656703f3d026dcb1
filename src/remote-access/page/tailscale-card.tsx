import type { CompanionState } from "@shared/bridge/remote-access";
import { Check, Network } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { Button, Plate, SettingsCard } from "@/ui";
import type { PhonePairingController } from "../pairing/use-phone-pairing";
import { tailscaleCardStatus } from "./remote-access-texts";

interface TailscaleCardProps {
  readonly controller: PhonePairingController;
  readonly state: CompanionState;
  /** Called when a pairing over Tailscale has started. */
  readonly onPair: () => void;
}

/** Pairing for people whose devices share a Tailscale network. */
export function TailscaleCard({ controller, state, onPair }: TailscaleCardProps) {
  const { busy, accountBusy, tailscaleAvailable, act, useTailscale: startPairing } = controller;
  const { kind, title, detail } = tailscaleCardStatus(state, tailscaleAvailable);
  const isReady = kind === "ready";
  const checkLabel = state.enabled ? "remote.checkAgain" : "remote.turnOnAndCheck";
  const detectTailscale = () =>
    act(async (companion) => {
      if (!state.enabled) await companion.start();
      return companion.refreshTailscale();
    });
  function pair() {
    startPairing();
    onPair();
  }
  return (
    <SettingsCard
      title={translate("remote.pairing.tailscale.title")}
      subtitle={translate("remote.tailscaleCard.subtitle")}
    >
      <div role="status" className="flex items-start gap-3">
        <Plate size="medium" tone={isReady ? "success" : undefined}>
          {isReady ? <Check /> : <Network />}
        </Plate>
        <div className="wrap-anywhere min-w-0 flex-1">
          <div className="font-medium">{title}</div>
          <p className="mt-0.5 text-ink-secondary text-sm">{detail}</p>
        </div>
      </div>
      <Button className="mt-3" disabled={accountBusy} busy={busy} onClick={isReady ? pair : detectTailscale}>
        {isReady ? translate("remote.pairOverTailscale") : busy ? translate("common.checking") : translate(checkLabel)}
      </Button>
    </SettingsCard>
  );
}
