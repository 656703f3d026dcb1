import type { RuntimeMessage, RuntimePart } from "@shared/runtime/messages";
import { micromark } from "micromark";
import { gfm, gfmHtml } from "micromark-extension-gfm";
import { readRequest } from "../agent/request";
import type { Thread } from "../projects/service";
import { escapeHtml, webPage } from "./page";

/** A read-only page of a conversation: what was said and which tools ran, without reasoning or tool output. */
export function conversationPage({ botName, title }: Thread, history: readonly RuntimeMessage[]): string {
  const heading = title || "New thread";
  const articles = history.flatMap((message) => {
    const isUser = message.info.role === "user";
    const content = isUser ? renderRequest(message) : renderReply(message);
    if (!content || message.info.summary) return [];
    const time = new Date(message.info.time.created);
    return `<article><header><strong>${escapeHtml(isUser ? "User" : botName)}</strong>
      <time datetime="${time.toISOString()}">${TIME.format(time)}</time></header>${content}</article>`;
  });
  return webPage(
    heading,
    `<main><h1>${escapeHtml(heading)}</h1><p class="quiet">A conversation with ${escapeHtml(botName)} · read-only</p>
    ${articles.join("\n") || "<p>No messages yet.</p>"}</main>`,
  );
}

const TIME = new Intl.DateTimeFormat("en-US", { dateStyle: "medium", timeStyle: "short" });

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
    // micromark escapes raw HTML and drops unsafe link protocols by default.
    return micromark(part.text, { extensions: [gfm()], htmlExtensions: [gfmHtml()] });
  }
  if (part.type !== "tool") return "";
  const { status, title } = part.state;
  const argument = title ? ` <code>${escapeHtml(title)}</code>` : "";
  return `<p class="quiet">${status === "error" ? "Failed to use" : "Used"} ${escapeHtml(part.tool)}${argument}</p>`;
}
