import { parseIdePairingLink } from "@shared/code-remote/pairing-link";
import type { IdeAgentSummary } from "@shared/code-remote/records";
import { useEffect, useState } from "react";
import { ModalLayer } from "@/ui/modal-layer";
import { IdeStateScreen } from "./agents/state-screen";
import { IdeAgentScreen } from "./chat/agent-screen";
import { IdePairScreen } from "./pairing/pair-screen";
import { fetchIdePairing, type IdePairingStatus, unpairFromIde } from "./relay";

export interface IdeRemoteDialogProps {
  readonly open: boolean;
  readonly onClose: () => void;
  /** The pairing link that opened the app, if any. */
  readonly pairingLink?: string;
}

/** Orvane Code on the paired computer, over the whole phone screen. Keep it mounted: it remembers the open chat. */
export function IdeRemoteDialog({ open, onClose, pairingLink }: IdeRemoteDialogProps) {
  const [pairing, setPairing] = useState<IdePairingStatus>();
  const [agent, setAgent] = useState<IdeAgentSummary>();
  /** The given link that the phone last paired with. */
  const [usedLink, setUsedLink] = useState<string>();
  const newLink =
    pairingLink !== undefined && pairingLink !== usedLink && parseIdePairingLink(pairingLink) ? pairingLink : undefined;

  const isUnpaired = newLink !== undefined || pairing?.paired === false;
  const openAgent = isUnpaired ? undefined : agent;

  useEffect(() => {
    if (!open) return undefined;
    let isStale = false;
    void fetchIdePairing()
      .catch(() => ({ paired: false }) as const)
      .then((response) => !isStale && setPairing(response));
    return () => {
      isStale = true;
    };
  }, [open]);
  if (!open) return null;

  function finishPairing(response: IdePairingStatus) {
    setUsedLink(pairingLink);
    setAgent(undefined);
    setPairing(response);
  }
  async function unpair() {
    setAgent(undefined);
    const response = await unpairFromIde().catch(() => undefined);
    if (response) setPairing(response);
  }
  const leaveChat = () => setAgent(undefined);

  let screen = <p className="m-auto text-ink-secondary">Loading…</p>;
  if (isUnpaired) {
    screen = <IdePairScreen key={newLink} link={newLink} onPaired={finishPairing} onClose={onClose} />;
  } else if (pairing?.paired) {
    screen = openAgent ? (
      <IdeAgentScreen key={openAgent.id} agent={openAgent} onBack={leaveChat} onClose={onClose} />
    ) : (
      <IdeStateScreen name={pairing.name} onOpenAgent={setAgent} onClose={onClose} onUnpair={unpair} />
    );
  }
  return (
    <ModalLayer
      role="dialog"
      aria-modal="true"
      aria-label="Orvane Code"
      onClose={openAgent ? leaveChat : onClose}
      className="flex size-full min-w-0 flex-col bg-app transition-[opacity,translate] duration-sheet starting:translate-y-6 starting:opacity-0"
    >
      {screen}
    </ModalLayer>
  );
}
