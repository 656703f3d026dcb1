import { useMemo } from "react";
import type { Bot } from "@/lib/records/bot";
import type { MentionPeer } from "@/lib/references/mentions";
import { useAppStore } from "@/store";
import type { Reader } from "../conversation";

/** Whom a message can name. The list stays the same while bots only work. */
export function usePeers(reader: Reader): readonly MentionPeer[] {
  // As one text: bots change with every word that they write, their names hardly ever.
  const written = useAppStore(({ bots }) => JSON.stringify(peersOf(reader, bots)));
  return useMemo(() => JSON.parse(written), [written]);
}

function peersOf(reader: Reader, bots: readonly Bot[]): readonly MentionPeer[] {
  const peers = reader.kind === "group" ? reader.members : bots.filter(({ id }) => id !== reader.bot.id);
  return peers.map(({ name, color, hidden }) => ({ name, color, hidden }));
}
