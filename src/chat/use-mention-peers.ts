import { useMemo } from "react";
import type { MentionPeer } from "@/lib/references/mentions";
import { useAppStore } from "@/store";

/** The other bots, as texts mention them. The same list as long as it says the same: bots change with every message. */
export function useMentionPeers(botId: string): readonly MentionPeer[] {
  const written = useAppStore(({ bots }) =>
    JSON.stringify(bots.filter(({ id }) => id !== botId).map(({ name, color, hidden }) => ({ name, color, hidden }))),
  );
  return useMemo((): readonly MentionPeer[] => JSON.parse(written), [written]);
}
