import { separateNestedFences } from "@shared/markdown/nested-fences";
import { codeBlock, longestBacktickRun } from "@shared/values/code-block";
import { joinLines } from "@shared/values/one-line";
import { redactSecrets } from "@shared/values/redact-secrets";
import { extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { replacePastes, withoutPromptMarks } from "@/lib/attachments/paste";
import { blockOpenedBy, closesBlock, type ProtectedBlock } from "@/lib/attachments/protected-blocks";
import { stripConfettiMarker } from "@/lib/conversation/confetti";
import { stripMarkdown } from "@/lib/conversation/preview-line";
import type { MessageCard } from "@/lib/records/card";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { dateFormat } from "@/lib/time/date-format";
import { createLabelSeparator } from "./separate-labels";
import { shownPrompt } from "./shown-prompt";

export interface ThreadExport {
  readonly title: string;
  readonly messages: readonly ChatMessage[];
  readonly botName?: string;
  readonly isGroup?: boolean;
  readonly exportedAt?: Date;
  readonly includeTools?: boolean;
  /** Set if the conversation has older messages, which are not among `messages`. */
  readonly partialThreadId?: string;
}

const MAX_SLUG_LENGTH = 120;
const MAX_QUOTE_LENGTH = 200;

/** A conversation as a Markdown document, in English. Message texts are Markdown already and are not escaped. */
export function buildThreadMarkdown(thread: ThreadExport): string {
  const { title, messages, botName, isGroup = false, exportedAt = new Date(), includeTools = true } = thread;
  const heading = `# ${isGroup ? "Group:" : "Thread with"} ${escapeMarkdownInline(title)}`;
  const exportTime = new Intl.DateTimeFormat("en-US", { dateStyle: "long", timeStyle: "short" }).format(exportedAt);
  const blocks = [`${heading}\n_Exported on ${exportTime}_`];
  if (thread.partialThreadId !== undefined) blocks.push("_Earlier messages are not included._");
  blocks.push("---");
  if (messages.length === 0) blocks.push("_No messages in this conversation yet._");
  const separateLabels = createLabelSeparator();
  for (const message of messages) {
    const parts = includeTools || message.kind !== "activity" ? messageParts(message).map(separateLabels) : [];
    if (parts.length === 0) continue;
    blocks.push(`### **${speakerOf(message, botName)}** _(${dateFormat("en-US", "time").format(message.at)})_`);
    const quoted = message.replyToId && messages.find(({ id }) => id === message.replyToId);
    if (quoted) blocks.push(quoteBlock(quoted, botName));
    blocks.push(...parts, "---");
  }
  return blocks.join("\n\n");
}

function speakerOf(message: ChatMessage, botName: string | undefined): string {
  const author = message.kind === "text" ? shownPrompt(message).author : undefined;
  const name = message.role === "user" ? (author ?? "User") : message.from?.name || botName;
  return escapeMarkdownInline(name || "Assistant");
}

/** Quotes the beginning of the message that this one replies to. */
function quoteBlock(message: ChatMessage, botName: string | undefined): string {
  const text = message.kind === "text" ? shownPrompt(message).text : ("text" in message && message.text) || "";
  const words = joinLines(stripMarkdown(withoutPromptMarks(extractAttachmentTags(text).display)));
  const quote = words.length > MAX_QUOTE_LENGTH ? `${words.slice(0, MAX_QUOTE_LENGTH)}…` : words;
  return `> _In reply to ${speakerOf(message, botName)}:_ ${escapeMarkdownInline(quote)}`.trimEnd();
}

export function transcriptFileName(title: string, date = new Date()): string {
  const slug = title
    .trim()
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, "-")
    .slice(0, MAX_SLUG_LENGTH)
    .replace(/^-|-$/g, "");
  const day = [date.getFullYear(), date.getMonth() + 1, date.getDate()].map((part) => String(part).padStart(2, "0"));
  return `${slug || "conversation"}-transcript-${day.join("-")}.md`;
}

function messageParts(message: ChatMessage): readonly string[] {
  switch (message.kind) {
    case "text":
      return textParts(message);
    case "options":
      return [cardBlock(message.card)];
    case "activity": {
      const { ok, spoken, name } = message.tool;
      if (name === "reasoning") return [];
      return [`> ${ok === false ? "❌" : "🔧"} _Used tool:_ ${markdownCodeSpan(spoken || name)}`];
    }
    case "screen":
      return message.png ? ["📷 _Screen capture (image not included in Markdown export)._"] : [];
    default:
      return "text" in message && message.text?.trim() ? [message.text] : [];
  }
}

function textParts(message: TextMessage): readonly string[] {
  const { role, attachments = [] } = message;
  const { text, missed = [] } = shownPrompt(message);
  const { display, images, files } =
    role === "user"
      ? extractAttachmentTags(text, false)
      : { display: stripConfettiMarker(text), images: [], files: [] };
  const names = [...[...images, ...files].map(({ name }) => name), ...attachments.map(({ path }) => path)];
  const attachmentLines = names.map((name) => `📎 _Attachment:_ ${markdownCodeSpan(name)}`);
  const missedLines = missed.map((line) => `> ${escapeMarkdownInline(`${line.sender}: ${line.text}`)}`);
  // Separate a quoted passage from the user's comment on it. Markdown would parse the next line as part of the quote.
  const said = display.replace(/^💬 .*:\n(?:> .*\n)+/gmu, "$&\n");
  // In a code block, pasted text keeps its line breaks and is not parsed as Markdown.
  const shown = said.trim() ? [closeOpenBlock(separateNestedFences(replacePastes(said, codeBlock)))] : [];
  return [...missedLines, ...shown, ...attachmentLines];
}

/** A text that ends inside a code fence or an HTML element such as `<script>` would swallow all later messages. */
function closeOpenBlock(text: string): string {
  let block: ProtectedBlock | undefined;
  for (const line of text.split("\n")) {
    if (!block) block = blockOpenedBy(line);
    else if (closesBlock(block, line)) block = undefined;
  }
  if (block?.kind === "fence") return `${text}\n${block.character.repeat(block.length)}`;
  return block?.kind === "until-token" ? `${text}\n${block.token}` : text;
}

function cardBlock({ title, subtitle, options, answered, tool }: MessageCard): string {
  const lines = [
    `📋 **${escapeMarkdownInline(title)}**`,
    // Permission requests contain commands. Mask their secrets: the thread hides a command once it is answered.
    subtitle && escapeMarkdownInline(tool ? redactSecrets(subtitle) : subtitle),
    options.length > 0 && `Options: ${options.map(markdownCodeSpan).join(", ")}`,
    answered && `Selected: **${escapeMarkdownInline(answered)}**`,
  ];
  return lines.flatMap((line) => (line ? `> ${line}` : [])).join("\n");
}

function escapeMarkdownInline(text: string): string {
  return joinLines(text).replace(/[\\`*_[\]<>]/g, "\\$&");
}

function markdownCodeSpan(text: string): string {
  const code = joinLines(text);
  const fence = "`".repeat(longestBacktickRun(code) + 1);
  const padding = /^[` ]|[` ]$/.test(code) ? " " : "";
  return fence + padding + code + padding + fence;
}
