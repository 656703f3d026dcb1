import type { IdeRemoteState } from "@shared/code-remote/records";
import { z } from "zod";
import { readStored, writeStored } from "@/lib/storage/stored";

const SEEN_KEY = "orvanebot.ide.seenPending";
const MAX_SEEN = 200;

const seenSchema = z.array(z.string());

/** Returns a key for each request that waits for the user. */
export function pendingKeys({ agents }: IdeRemoteState): readonly string[] {
  return agents.flatMap((agent) => agent.pending.map((request) => `${agent.id}:${request.id}`));
}

export function unseenPendingKeys(state: IdeRemoteState, seen: ReadonlySet<string>): readonly string[] {
  return pendingKeys(state).filter((key) => !seen.has(key));
}

/** The keys of the requests that the list of chats has already shown. */
export function loadSeenPending(): ReadonlySet<string> {
  return new Set(readStored(SEEN_KEY, seenSchema, []));
}

export function saveSeenPending(keys: readonly string[]): void {
  writeStored(SEEN_KEY, keys.slice(-MAX_SEEN));
}
