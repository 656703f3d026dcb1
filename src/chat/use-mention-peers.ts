import { useMemo } from "react";
import type { MentionPeer } from "@/lib/references/mentions";
import { useAppStore } from "@/store";

/**
 * The other bots, for mentions. Selecting them as JSON keeps the list's identity stable, although bot records change
 * with every message.
 */
export function useMentionPeers(botId: string): readonly MentionPeer[] {
  const written = useAppStore(({ bots }) =>
    JSON.stringify(bots.filter(({ id }) => id !== botId).map(({ name, color, hidden }) => ({ name, color, hidden }))),
  );
  return useMemo((): readonly MentionPeer[] => JSON.parse(written), [written]);
}
