import { z } from "zod";
import { readStored, writeStored } from "@/lib/storage/stored";

const STORAGE_KEY = "vym-drafts";

const storedTexts = z.record(z.string(), z.unknown()).transform((entries) => {
  return new Map(Object.entries(entries).filter((entry): entry is [string, string] => typeof entry[1] === "string"));
});

/** What the person has written and not sent yet, by the place that it is written in. Read once, and kept by each change. */
let texts: Map<string, string> | undefined;
const listeners = new Set<() => void>();

/** Where the person writes to a thread of a bot. */
export function botDraftId(botId: string, threadId: string): string {
  return `bot:${botId}:${threadId}`;
}

export function readDraft(draftId: string): string {
  return knownTexts().get(draftId) ?? "";
}

export function writeDraft(draftId: string, text: string): void {
  if (text) knownTexts().set(draftId, text);
  else knownTexts().delete(draftId);
  writeStored(STORAGE_KEY, Object.fromEntries(knownTexts()));
  for (const changed of listeners) changed();
}

/** Puts a text under what is already written there, for the person to read and send. */
export function appendToDraft(draftId: string, text: string): void {
  const written = readDraft(draftId);
  writeDraft(draftId, written ? `${written}\n\n${text}` : text);
}

/** Calls back at each change of any draft, until the answer is called. */
export function subscribeToDrafts(changed: () => void): () => void {
  listeners.add(changed);
  return () => {
    listeners.delete(changed);
  };
}

/** The person goes on in the chat's own text field. */
export function focusComposer(): void {
  document.querySelector<HTMLTextAreaElement>(".composer-dock textarea")?.focus();
}

function knownTexts(): Map<string, string> {
  texts ??= readStored(STORAGE_KEY, storedTexts, new Map());
  return texts;
}
