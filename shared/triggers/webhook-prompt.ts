/**
 * Converts a webhook request to a prompt: blocks with instructions, followed by the data of the event. Only the
 * platform writes block markers, so the agent and the chat can distinguish instructions from data, which anyone may
 * have sent.
 */
const TASK = "AUTHENTICATED WEBHOOK TASK";
const CONFIGURED = "USER-CONFIGURED WEBHOOK INSTRUCTIONS";
const DEFAULT = "DEFAULT WEBHOOK INSTRUCTIONS";
const EVENT = "UNTRUSTED WEBHOOK EVENT DATA";

/** The blocks that can contain the task, in order of priority. */
const TASK_BLOCKS = [TASK, CONFIGURED, DEFAULT];
const BLOCK_MARKER = new RegExp(`\\[(\\s*(?:/\\s*)?(?:${[...TASK_BLOCKS, EVENT].join("|")})\\s*)\\]`, "gi");
const DEFAULT_INSTRUCTIONS = "Look at this event, and tell me in a few lines what happened and whether I need to act.";

export interface WebhookEvent {
  /** The task given in the request itself. */
  readonly task: string;
  readonly type: string;
  /** The request's body. */
  readonly payload: string;
}

/** Builds the prompt. `instructions` are those that the user configured for all events. */
export function composeWebhookPrompt(instructions: string, { task, type, payload }: WebhookEvent): string {
  const blocks = [
    formatBlock(TASK, task),
    formatBlock(CONFIGURED, instructions),
    task.trim() || instructions.trim() ? "" : formatBlock(DEFAULT, DEFAULT_INSTRUCTIONS),
    formatBlock(EVENT, `Event: ${type.replace(/\s+/g, " ")}\n\n${payload}`),
  ];
  return blocks.filter(Boolean).join("\n\n");
}

function formatBlock(name: string, text: string): string {
  // Remove block markers. Otherwise a sender could end the event block and add instructions of their own.
  const content = text.replace(BLOCK_MARKER, "($1)").trim();
  return content && `[${name}]\n${content}\n[/${name}]`;
}

/** A webhook's task, as parsed from the user message in which the bot received it. */
export interface WebhookTask {
  readonly task: string;
  readonly payload?: string;
}

/** Parses a user message that was created by a webhook; undefined for any other text. */
export function parseWebhookTask(text: string): WebhookTask | undefined {
  // Blocks further down may come from a hostile text that the user has pasted.
  if (text.trimStart().search(BLOCK_MARKER) !== 0) return undefined;
  const task = TASK_BLOCKS.map((name) => readBlock(text, name))
    .find(Boolean)
    ?.trim();
  const event = readBlock(text, EVENT);
  if (!task || !event) return undefined;
  const payload = event.includes("\n\n") ? event.slice(event.indexOf("\n\n")).trim() : "";
  return { task, ...(payload && { payload }) };
}

/** Returns the event's type and payload as one text; empty if there is no event. */
export function webhookEventData(text: string): string {
  return readBlock(text, EVENT) ?? "";
}

function readBlock(text: string, name: string): string | undefined {
  const opening = `[${name}]\n`;
  const start = text.indexOf(opening) + opening.length;
  const end = start < opening.length ? -1 : text.indexOf(`\n[/${name}]`, start);
  return end < 0 ? undefined : text.slice(start, end);
}
