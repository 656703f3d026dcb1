import { LATER_MESSAGES } from "./later-messages";
import { START_MESSAGES } from "./start-messages";

/** All UI texts by key. English is the source language and the fallback for missing translations. */
export const EN_MESSAGES = { ...START_MESSAGES, ...LATER_MESSAGES } as const;

export type MessageKey = keyof typeof EN_MESSAGES;

/** The texts of one language. Missing keys fall back to English. */
export type MessageTable = Readonly<Partial<Record<MessageKey, string>>>;
