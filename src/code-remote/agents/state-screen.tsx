import type { IdeAgentSummary, IdeRemoteState } from "@shared/code-remote/records";
import { Unlink } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import { BottomSheet, Button, IconButton } from "@/ui";
import { RemoteNotice } from "../parts/remote-notice";
import { IdeScreenHeader } from "../parts/screen-header";
import { type IdeRemoteFailure, readIdeState } from "../relay";
import { groupIdeAgents } from "./agent-groups";
import { IdeAgentRow } from "./agent-row";
import { claimIdeFocus } from "./focus-claim";
import { pendingKeys, saveSeenPending } from "./pending-requests";
import { shortAgo } from "./short-ago";

const IDE_POLL_MS = 6000;
/** A state that is older than this is shown as outdated. While Orvane Code is open, it writes its state more often. */
const STALE_AFTER_MS = 180_000;

export interface IdeStateScreenProps {
  /** The paired computer's name, as the computer reports it. */
  readonly name: string;
  readonly onOpenAgent: (agent: IdeAgentSummary) => void;
  readonly onClose: () => void;
  readonly onUnpair: () => void;
}

/** The chats that Orvane Code shares, grouped by what they need. */
export function IdeStateScreen({ name, onOpenAgent, onClose, onUnpair }: IdeStateScreenProps) {
  const { state, failure, readAt } = useIdeState(onOpenAgent);
  const [isUnpairing, setUnpairing] = useState(false);
  const isStale = state !== undefined && readAt - Date.parse(state.at) > STALE_AFTER_MS;
  return (
    <>
      <IdeScreenHeader
        title="Orvane Code"
        subtitle={
          state ? `${state.host || name} · updated ${shortAgo(state.at, readAt)}`.trimEnd() : `${name} · connecting…`
        }
        onTitle={onClose}
        onClose={onClose}
      >
        <IconButton icon={<Unlink />} label="Unpair" className="rounded-full!" onClick={() => setUnpairing(true)} />
      </IdeScreenHeader>
      <div className="flex min-h-0 flex-1 flex-col gap-5 overflow-y-auto overscroll-contain px-2 pt-3 pb-[max(env(safe-area-inset-bottom),1rem)]">
        {failure ? (
          <RemoteNotice
            tone="warn"
            text={failure.missing ? "Nothing from Orvane Code yet. Keep it open on the computer." : failure.message}
          />
        ) : (
          isStale && (
            <RemoteNotice tone="warn" text="Orvane Code has not updated for a few minutes. Is it still open?" />
          )
        )}
        {groupIdeAgents(state?.agents ?? []).map(({ key, label, agents }) => (
          <section key={key} aria-labelledby={`ide-agents-${key}`}>
            <h2 id={`ide-agents-${key}`} className="px-3 pb-1 font-medium text-ink-secondary text-sm">
              {label} · {agents.length}
            </h2>
            {agents.map((agent) => (
              <IdeAgentRow key={agent.id} agent={agent} onOpen={() => onOpenAgent(agent)} />
            ))}
          </section>
        ))}
        {state?.agents.length === 0 && (
          <p className="px-3 py-2 text-ink-secondary">
            No chats shared yet. In Orvane Code on your computer, open a chat's details and switch on Remote Control.
          </p>
        )}
      </div>
      <BottomSheet open={isUnpairing} title="Unpair this phone?" onClose={() => setUnpairing(false)}>
        <div className="flex flex-col gap-5 px-3 pb-3">
          <p className="text-ink-secondary">
            This phone forgets the key. Orvane Code keeps running; scan its code again to come back.
          </p>
          <Button
            variant="danger"
            size="large"
            onClick={() => {
              setUnpairing(false);
              onUnpair();
            }}
          >
            Unpair
          </Button>
        </div>
      </BottomSheet>
    </>
  );
}

interface Reading {
  /** The last state that could be read. */
  readonly state?: IdeRemoteState;
  readonly failure?: IdeRemoteFailure;
  readonly readAt: number;
}

/** Polls the computer's state, and opens the chat that the computer asks for. */
function useIdeState(onOpenAgent: (agent: IdeAgentSummary) => void): Reading {
  const [reading, setReading] = useState<Reading>(() => ({ readAt: Date.now() }));
  const needsPairing = reading.failure?.repair === true;

  const showResponse = useEffectEvent((response: Awaited<ReturnType<typeof readIdeState>>) => {
    const readAt = Date.now();
    if (!response.ok) {
      setReading((last) => ({ ...last, failure: response, readAt }));
      return;
    }
    const { state } = response;
    setReading({ state, readAt });
    saveSeenPending(pendingKeys(state));
    const { focus, agents } = state;
    const agent = agents.find(({ id }) => id === focus?.agentId);
    if (focus && agent && claimIdeFocus(`${focus.agentId}@${focus.at}`)) onOpenAgent(agent);
  });

  useEffect(() => {
    if (needsPairing) return undefined;
    let isLoading = false;
    const ending = new AbortController();
    const load = async () => {
      if (isLoading) return;
      isLoading = true;
      const response = await readIdeState();
      isLoading = false;
      if (!ending.signal.aborted) showResponse(response);
    };
    const stop = pollWhileVisible(() => void load(), IDE_POLL_MS, { immediately: true });
    return () => {
      ending.abort();
      stop();
    };
  }, [needsPairing]);
  return reading;
}
