import { baseName } from "@/lib/attachments/attachment-tags";

/** Tells the user that a turn has ended, if the window is in the background and notifications are allowed. */
export function notifyTurnEnded(folder: string, reply: string, error: string | null): void {
  if (error === "Stopped" || document.hasFocus()) return;
  if (typeof Notification === "undefined" || Notification.permission !== "granted") return;
  const name = baseName(folder) || "Design";
  const title = error === null ? `Design is ready · ${name}` : `Design stopped · ${name}`;
  const body =
    error === null
      ? notificationText(reply) || "Your design is ready to look at."
      : notificationText(error) || "The agent stopped with an error.";
  try {
    const notification = new Notification(title, { body, tag: `orvane-design:${folder}` });
    notification.onclick = () => window.focus();
  } catch {
    // some browsers allow only push notifications
  }
}

const MIN_SENTENCE = 20;

/** The first sentence of a Markdown text, without its markup. */
export function notificationText(markdown: string, limit = 140): string {
  const text = markdown
    .replace(/```[\s\S]*?(?:```|$)/g, " ")
    .replace(/`([^`]*)`/g, "$1")
    .replace(/!?\[([^\]]*)\]\([^)]*\)/g, "$1")
    .replace(/^ {0,3}(?:#{1,6}|>|[-*+]|\d+\.)\s+/gm, "")
    .replace(/([*_~]{1,3})(\S(?:.*?\S)?)\1/g, "$2")
    .replace(/[{}[\]<>]/g, " ")
    .replace(/\s+/g, " ")
    .trim();
  const sentence = new RegExp(`^.{${MIN_SENTENCE},}?[.!?](?=\\s|$)`).exec(text)?.[0] ?? text;
  return sentence.length > limit ? `${sentence.slice(0, limit - 1).trimEnd()}…` : sentence;
}
