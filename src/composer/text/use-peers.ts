import { useMemo } from "react";
import type { Bot } from "@/lib/records/bot";
import type { MentionPeer } from "@/lib/references/mentions";
import { useAppStore } from "@/store";
import type { Recipient } from "../conversation";

/** The bots that a message can mention. The array keeps its identity until a name, colour or visibility changes. */
export function usePeers(recipient: Recipient): readonly MentionPeer[] {
  // Select a JSON string so that it compares by value: bot records change with every streamed word, their names rarely.
  const json = useAppStore(({ bots }) => JSON.stringify(peersOf(recipient, bots)));
  return useMemo(() => JSON.parse(json), [json]);
}

function peersOf(recipient: Recipient, bots: readonly Bot[]): readonly MentionPeer[] {
  const peers = recipient.kind === "group" ? recipient.members : bots.filter(({ id }) => id !== recipient.bot.id);
  return peers.map(({ name, color, hidden }) => ({ name, color, hidden }));
}
