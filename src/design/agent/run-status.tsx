import { type ReactNode, useEffect, useState } from "react";
import { Banner, Button, ElapsedTimer, Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { BoardBuildState } from "../model/board-build-states";
import { useAgentChat, useAgentState } from "./chat/agent-chat";
import { isWaitingForUser, statusText } from "./chat/rows";
import { showBoardUncovered } from "./chat/settle-turn";
import { silenceDuration, stopTurn } from "./chat/turns";

const NUDGE_AFTER_MS = 60_000;
const CLOCK_MS = 1_000;

const formatSeconds = (milliseconds: number) => `${Math.max(0, Math.round(milliseconds / 1_000))}s`;

/** Shows what the agent is doing and how long the turn has been running. */
export function RunStatus() {
  const text = useAgentState(statusText);
  const startedAt = useAgentState(({ run }) => run?.startedAt);
  const isWaiting = useAgentState(({ rows }) => isWaitingForUser(rows));
  if (startedAt === undefined) return null;
  return (
    <p className="flex min-w-0 items-center gap-2 text-ink-secondary">
      {isWaiting ? (
        <i aria-hidden="true" className="mx-1 size-1.5 flex-none rounded-full bg-warning" />
      ) : (
        <Spinner className="size-3.5 flex-none" />
      )}
      <span role="status" className={classNames("truncate", !isWaiting && "shimmering")}>
        {text}
      </span>
      <span aria-hidden="true">·</span>
      <ElapsedTimer since={startedAt} format={formatSeconds} className="flex-none" />
    </p>
  );
}

const STATE_TITLES: Readonly<Record<BoardBuildState, string>> = {
  building: "Being built now: show it",
  next: "Not built yet",
  done: "Built: show it",
};

/** Shows the agent's progress with each board, if it builds several. */
export function BuildProgressCard() {
  const chat = useAgentChat();
  const progress = useAgentState((state) => state.progress);
  if (!progress || progress.boards.length < 2) return null;
  const count = progress.boards.length;
  const done = progress.boards.filter(({ state }) => state === "done").length;
  const title = done === count ? `All ${count} boards built` : `Building ${done} of ${count} boards`;
  return (
    <section aria-label={title} className="flex flex-col gap-2 rounded-lg border p-3">
      <p className="font-medium tabular-nums">{title}</p>
      <div className="h-1 overflow-clip rounded-full bg-raised">
        <div
          className="h-full rounded-full bg-accent transition-[width] duration-sheet"
          style={{ width: `${Math.round((done / count) * 100)}%` }}
        />
      </div>
      <div className="flex flex-wrap gap-1.5">
        {progress.boards.map(({ id, name, state }) => (
          <button
            key={id}
            type="button"
            title={STATE_TITLES[state]}
            className={classNames(
              "inline-flex h-chip max-w-48 items-center gap-1.5 rounded-full border px-2.5 text-sm transition-colors hover:bg-raised",
              state === "building" ? "text-ink" : "text-ink-secondary",
            )}
            onClick={() => showBoardUncovered(chat, id)}
          >
            {STATE_MARKS[state]}
            <span className="truncate">{name}</span>
          </button>
        ))}
      </div>
    </section>
  );
}

const STATE_MARKS: Readonly<Record<BoardBuildState, ReactNode>> = {
  building: <i aria-hidden="true" className="size-1.5 flex-none animate-breathe rounded-full bg-accent" />,
  next: <i aria-hidden="true" className="size-1.5 flex-none rounded-full border border-control" />,
  done: <i aria-hidden="true" className="size-1.5 flex-none rounded-full bg-success" />,
};

/** Offers to stop or nudge an agent that has been silent for a long time. */
export function NudgeCard() {
  const chat = useAgentChat();
  const isReady = useAgentState(({ run }) => run !== null && run.id !== null && run.stopping === null);
  const silence = useSilenceDuration();
  if (silence < NUDGE_AFTER_MS) return null;
  return (
    <Banner
      tone="warning"
      action={
        <span className="flex gap-1">
          <Button disabled={!isReady} onClick={() => stopTurn(chat, "nudge")}>
            Nudge
          </Button>
          <Button variant="plain" disabled={!isReady} onClick={() => stopTurn(chat)}>
            Stop
          </Button>
        </span>
      }
    >
      <span aria-live="off" className="font-medium tabular-nums">
        No change for {formatSeconds(silence)}
      </span>
      <span className="block text-ink-secondary">
        It may still be working on a big step. Wait, nudge it to carry on, or stop it.
      </span>
    </Banner>
  );
}

function useSilenceDuration(): number {
  const chat = useAgentChat();
  const [silence, setSilence] = useState(0);
  useEffect(() => {
    const timer = setInterval(() => {
      const measured = silenceDuration(chat, Date.now());
      // Store 0 below the limit, so that the component does not render while it shows nothing.
      setSilence(measured < NUDGE_AFTER_MS ? 0 : measured);
    }, CLOCK_MS);
    return () => clearInterval(timer);
  }, [chat]);
  return silence;
}
