import type { IdeAgentChatState } from "./agent-chat";

const IDE_SILENT_AFTER_MS = 180_000;

/** A short text that says whether the chat on screen is up to date. */
export function ConnectionText({ state }: { readonly state: IdeAgentChatState }) {
  const { failure, isLive, heartbeatAgeMs = 0, detail } = state;
  if (failure?.missing && isLive) return "No longer shared";
  if (failure) return failure.offline ? "Computer offline · reconnecting…" : "Can't reach your computer";
  if (!isLive) return detail ? "Catching up…" : "Connecting…";
  if (heartbeatAgeMs > IDE_SILENT_AFTER_MS) return "Orvane Code isn't answering";
  return (
    <>
      <span className="align-[0.15em] text-[0.6em] text-success">●</span> Live
    </>
  );
}
