import { parseIdePairingLink } from "@shared/code-remote/pairing-link";
import type { IdeAgentSummary } from "@shared/code-remote/records";
import { useState } from "react";
import { useLoading } from "@/lib/loading/use-loading";
import { showError } from "@/lib/notices/notices";
import { LoadError } from "@/ui";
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
  /** Called with the `pairingLink` that was used. Clear it then, so that the same code can be scanned again later. */
  readonly onPaired: (usedLink: string | undefined) => void;
}

/** Orvane Code on the paired computer, over the whole phone screen. Keep it mounted: it remembers the open chat. */
export function IdeRemoteDialog({ open, onClose, pairingLink, onPaired }: IdeRemoteDialogProps) {
  const pairing = useLoading(fetchIdePairing, { isEnabled: open });
  const { value: status } = pairing.loaded;
  const [agent, setAgent] = useState<IdeAgentSummary>();
  const newLink = pairingLink !== undefined && parseIdePairingLink(pairingLink) ? pairingLink : undefined;

  const isUnpaired = newLink !== undefined || status?.paired === false;
  const openAgent = isUnpaired ? undefined : agent;

  if (!open) return null;

  function finishPairing(response: IdePairingStatus) {
    setAgent(undefined);
    pairing.replace(response);
    onPaired(pairingLink);
  }
  function unpairComputer() {
    setAgent(undefined);
    unpairFromIde().then(pairing.replace, (error) => showError(error, { title: "This phone is still paired" }));
  }
  const leaveChat = () => setAgent(undefined);

  let screen = <p className="m-auto text-ink-secondary">Loading…</p>;
  if (isUnpaired) {
    screen = <IdePairScreen key={newLink} link={newLink} onPaired={finishPairing} onClose={onClose} />;
  } else if (status?.paired) {
    screen = openAgent ? (
      <IdeAgentScreen key={openAgent.id} agent={openAgent} onBack={leaveChat} onClose={onClose} />
    ) : (
      <IdeStateScreen name={status.name} onOpenAgent={setAgent} onClose={onClose} onUnpair={unpairComputer} />
    );
  } else if (pairing.loaded.status === "failed") {
    screen = (
      <div className="m-auto max-w-md p-6">
        <LoadError reason={pairing.loaded.reason} onRetry={pairing.reload} />
      </div>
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
