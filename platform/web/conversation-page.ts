import { markdownToHtml } from "@shared/markdown/markdown-to-html";
import type { RuntimeMessage, RuntimePart } from "@shared/runtime/messages";
import { escapeHtml } from "@shared/values/escape-html";
import { splitMarkdown } from "@shared/values/markdown-complexity";
import { redactSecrets } from "@shared/values/redact-secrets";
import { readRequest } from "../agent/request";
import type { Thread } from "../projects/service";
import { webPage } from "./page";

/**
 * Renders a conversation as a read-only page. It shows messages and used tools, without reasoning or tool output.
 * Secrets in commands are masked, because users share threads without having read every command.
 */
export function conversationPage({ botName, title }: Thread, history: readonly RuntimeMessage[]): string {
  const heading = title || "New thread";
  const articles = groupBySpeaker(history).map((messages) => renderArticle(messages, botName));
  return webPage(
    heading,
    `<main><h1>${escapeHtml(heading)}</h1><p class="quiet">A conversation with ${escapeHtml(botName)} · read-only</p>
    ${articles.join("\n") || "<p>No messages yet.</p>"}</main>`,
  );
}

type SpeakerMessages = [RuntimeMessage, ...RuntimeMessage[]];

const TIME = new Intl.DateTimeFormat("en-US", { dateStyle: "medium", timeStyle: "short" });

/** Groups the runtime messages of a turn, so that they appear as one reply. Leaves out summaries. */
function groupBySpeaker(history: readonly RuntimeMessage[]): SpeakerMessages[] {
  const groups: SpeakerMessages[] = [];
  for (const message of history.filter(({ info }) => !info.summary)) {
    const last = groups.at(-1);
    if (last?.[0].info.role === message.info.role) last.push(message);
    else groups.push([message]);
  }
  return groups;
}

function renderArticle(messages: SpeakerMessages, botName: string): string {
  const { role, time } = messages[0].info;
  const isUser = role === "user";
  return `<article><header><strong>${escapeHtml(isUser ? "User" : botName)}</strong>
    <time datetime="${new Date(time.created).toISOString()}">${TIME.format(time.created)}</time></header>
    ${messages.map(isUser ? renderRequest : renderReply).join("")}</article>`;
}

function renderRequest(message: RuntimeMessage): string {
  const { text, pasted, files } = readRequest(message);
  const paragraphs = [text, pasted].filter(Boolean).map((paragraph) => `<p>${escapeHtml(paragraph)}</p>`);
  return [...paragraphs, ...files.map((name) => `<p class="quiet">Attached ${escapeHtml(name)}</p>`)].join("");
}

function renderReply({ info, parts }: RuntimeMessage): string {
  const error = info.error && `<p class="error">${escapeHtml(info.error.data?.message ?? info.error.name)}</p>`;
  return parts.map(renderPart).join("") + (error ?? "");
}

function renderPart(part: RuntimePart): string {
  if (part.type === "text" && !part.synthetic && !part.ignored) {
    const sources = splitMarkdown(part.text);
    if (!sources) return `<p>${escapeHtml(part.text)}</p>`;
    const html = sources.map(markdownToHtml).join("");
    // Remove links to the files and servers of the bot's computer: here, "localhost" is the reader's own computer.
    return html.replace(/<a href="(?!mailto:|https?:(?!\/\/(?:localhost|127\.0\.0\.1|0\.0\.0\.0)[:/"]))[^"]*"/g, "<a");
  }
  if (part.type !== "tool") return "";
  const { status, input = {} } = part.state;
  const subject = input.command ?? input.filePath ?? input.path ?? input.query ?? input.url;
  const argument = typeof subject === "string" ? ` <code>${escapeHtml(redactSecrets(subject))}</code>` : "";
  return `<p class="quiet">${status === "error" ? "Failed to use" : "Used"} ${escapeHtml(part.tool)}${argument}</p>`;
}
