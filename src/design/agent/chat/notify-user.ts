import { baseName } from "@/lib/attachments/attachment-tags";
import { type NoticeContent, showNotice } from "@/lib/notices/notices";
import { showSystemNotification } from "@/lib/notifications/system-notification";
import { showDesign } from "../../host/open-folder";
import type { AgentChat } from "./agent-chat";
import { pendingRequests } from "./rows";

/** The functions that close the notices about working agents, by folder. Each design has at most one such notice. */
const openNotices = new Map<string, () => void>();

/** Whether the chat is on screen. The version history, Inspiration and Present cover it. */
export function isChatVisible({ agent, editor }: AgentChat): boolean {
  const { historyOpen, inspirationOpen, presenting } = editor.get();
  return agent.get().isOpen && !historyOpen && !inspirationOpen && !presenting;
}

/** Shows a notice about the agent, unless the user can see the chat itself. */
export function notifyIfAway(chat: AgentChat, content: NoticeContent): void {
  if (isChatVisible(chat)) return;
  const { editor, folder } = chat;
  closeAgentNotice(folder);
  function showChat() {
    editor.set({ historyOpen: false, inspirationOpen: false, presenting: false });
    showDesign(folder);
  }
  const action = { label: "Show", run: showChat };
  openNotices.set(folder, showNotice({ action, shownMs: Number.POSITIVE_INFINITY, ...content }));
}

export function closeAgentNotice(folder: string): void {
  openNotices.get(folder)?.();
  openNotices.delete(folder);
}

/** Notifies users who are elsewhere in the app, or in another window, that a turn has ended. */
export function notifyTurnEnded(chat: AgentChat, reply: string, error: string | null): void {
  const { folder } = chat;
  closeAgentNotice(folder);
  if (error === "Stopped") return;
  const name = designNameOf(folder);
  const [title, text] =
    error === null
      ? [`Design is ready · ${name}`, notificationText(reply) || "Your design is ready to look at."]
      : [`Design stopped · ${name}`, notificationText(error) || "The agent stopped with an error."];
  notifyIfAway(chat, { title, text, isError: error !== null });
  notifyOutsideApp(folder, title, text);
}

/**
 * Shows a notice if the agent is waiting for an answer, and closes it otherwise. Call this whenever that may have
 * changed.
 */
export function notifyWhileWaiting(chat: AgentChat): void {
  const { agent, folder } = chat;
  const asked = pendingRequests(agent.get().rows)[0];
  if (!asked) {
    closeAgentNotice(folder);
    return;
  }
  const title = `Design is waiting for you · ${designNameOf(folder)}`;
  notifyIfAway(chat, { title, text: asked.card.title });
  notifyOutsideApp(folder, title, asked.card.title);
}

/** Shows a system notification if the user is in another window. It replaces the design's earlier one. */
function notifyOutsideApp(folder: string, title: string, body: string): void {
  if (document.hasFocus()) return;
  showSystemNotification(title, { body, tag: `orvane-design:${folder}` }, () => showDesign(folder));
}

function designNameOf(folder: string): string {
  return baseName(folder) || "Design";
}

const MIN_SENTENCE = 20;
/** The maximum length of the text that is searched. The patterns below would take minutes for a long hostile text. */
const MAX_READ = 10_000;

/** Returns the first sentence of a Markdown text, without markup. */
export function notificationText(markdown: string, limit = 140): string {
  const text = markdown
    .slice(0, MAX_READ)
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
