import { useState } from "react";
import { readStoredText, writeStoredText } from "@/lib/storage/stored";
import { type AttentionEntry, allThreadEntries } from "@/lib/threads/thread-entries";
import { useDerived } from "@/store/use-derived";

const SIDEBAR_PINNED_KEY = "opennibbbot.sidebarAttentionPinned.v1";

/** The active threads of all bots, most urgent first. */
export function useAttentionEntries(): readonly AttentionEntry[] {
  return useDerived((state) => allThreadEntries(state));
}

/** The persisted setting that pins the active threads panel above the bot list. */
export function useAttentionPinned() {
  const [isPinned, setPinned] = useState(() => readStoredText(SIDEBAR_PINNED_KEY) === "true");
  const pin = (pinned: boolean) => {
    setPinned(pinned);
    writeStoredText(SIDEBAR_PINNED_KEY, String(pinned));
  };
  return { isPinned, pin } as const;
}
