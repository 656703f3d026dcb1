/** A task that a webhook sent to a bot as a user message. */
export interface WebhookTask {
  readonly task: string;
  readonly payload?: string;
}

/** The blocks that can contain the task, in order of priority. */
const TASK_BLOCKS = [
  "AUTHENTICATED WEBHOOK TASK",
  "USER-CONFIGURED WEBHOOK INSTRUCTIONS",
  "DEFAULT WEBHOOK INSTRUCTIONS",
];
const EVENT_BLOCK = "UNTRUSTED WEBHOOK EVENT DATA";

/** Returns undefined if the text is not a webhook message. */
export function parseWebhookTask(text: string): WebhookTask | undefined {
  const task = TASK_BLOCKS.map((name) => blockOf(text, name))
    .find(Boolean)
    ?.trim();
  const event = blockOf(text, EVENT_BLOCK);
  if (!task || !event) return undefined;
  const payload = event.includes("\n\n") ? event.slice(event.indexOf("\n\n")).trim() : "";
  return { task, ...(payload && { payload }) };
}

function blockOf(text: string, name: string): string | undefined {
  return new RegExp(`\\[${name}\\]\n(.*?)\n\\[/${name}\\]`, "s").exec(text)?.[1];
}
