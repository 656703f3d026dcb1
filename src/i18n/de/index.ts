import type { MessageKey } from "../en";

/** German. Keys that are missing here show their English text. */
export const DE_MESSAGES: Readonly<Partial<Record<MessageKey, string>>> = {};
