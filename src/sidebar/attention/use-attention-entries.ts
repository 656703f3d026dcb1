import { useState } from "react";
import { readStoredText, writeStoredText } from "@/lib/storage/stored";
import { type AttentionEntry, allThreadEntries } from "@/lib/threads/thread-entries";
import { useDerived } from "../use-derived";

const PINNED_KEY = "opennibbbot.sidebarAttentionPinned.v1";

/** The threads of all bots that something goes on in, the most urgent first. */
export function useAttentionEntries(): readonly AttentionEntry[] {
  return useDerived(({ bots, pendingQueued }) => allThreadEntries(bots, pendingQueued));
}

/** Whether their list stands above the bots. */
export function useAttentionPinned() {
  const [isPinned, setPinned] = useState(() => readStoredText(PINNED_KEY) === "true");
  const pin = (pinned: boolean) => {
    setPinned(pinned);
    writeStoredText(PINNED_KEY, String(pinned));
  };
  return { isPinned, pin } as const;
}
