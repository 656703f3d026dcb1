import type { Agent, PermissionRequest, ProviderEntry, TimelineEntry, Workspace } from "@shared/code/daemon-protocol";
import { formatToolInput } from "@shared/code/tool-names";
import type { IdeAgentSummary, IdeChatEntry, IdeRequest } from "@shared/code-remote/records";
import { separateNestedFences } from "@shared/markdown/nested-fences";
import { isRecord } from "@shared/values/is-record";

/**
 * The maximum size of a record, in bytes of JSON. Files for the phone can have about 220 KB, and encryption adds a
 * third.
 */
const MAX_RECORD = 150_000;
const MAX_DETAIL = 2000;
const MAX_PREVIEW = 160;
const CUT_NOTE = "\n\n… The rest is on the computer.";

export interface SharedChat {
  readonly agent: Agent;
  readonly workspace: Workspace;
  readonly engine: ProviderEntry | undefined;
  /** The chat's timeline rows, with joined text pieces. */
  readonly rows: readonly TimelineEntry[];
}

/** Replaces the images in a message by references that the phone can load. */
export type WithPictures = (chat: SharedChat, text: string) => Promise<string>;

export function summaryOf({ agent, workspace, engine, rows }: SharedChat): IdeAgentSummary {
  const { id, title, status, currentModeId, pendingPermissions } = agent;
  const modes = (engine?.modes ?? []).map(({ id, label }) => ({ id, label }));
  const hasFailed = status === "idle" && rows.at(-1)?.item.type === "error";
  const attentionReason = pendingPermissions.length > 0 ? "permission" : hasFailed ? "error" : undefined;
  return {
    id,
    file: `agents/${id}.json`,
    title,
    status: hasFailed ? "error" : status,
    pending: pendingPermissions.map(requestOf),
    project: workspace.name,
    cwd: workspace.folder,
    preview: previewOf(rows),
    mode: modes.find((mode) => mode.id === currentModeId),
    modes,
    ...(attentionReason && { attentionReason }),
  };
}

/** Returns the end of the transcript, as far as it fits into one file. */
export async function transcriptOf(
  chat: SharedChat,
  withPictures: WithPictures,
): Promise<{ readonly items: IdeChatEntry[]; readonly truncated?: true }> {
  const waiting = (chat.agent.queue ?? []).flatMap(({ text }): IdeChatEntry[] => [
    { k: "user", text },
    { k: "note", text: "Waits for the current turn to end" },
  ]);
  const items: IdeChatEntry[] = waiting.toReversed();
  let free = MAX_RECORD - jsonSize(items) - jsonSize(summaryOf(chat));
  for (const row of chat.rows.toReversed()) {
    const item = await toChatEntry(row, chat, withPictures);
    if (!item) continue;
    const size = jsonSize(item);
    if (size > free) {
      const shortened = items.length === 0 && "text" in item ? shortenTo(item, free) : undefined;
      return { items: shortened ? [shortened] : items.toReversed(), truncated: true };
    }
    items.push(item);
    free -= size;
  }
  return { items: items.toReversed() };
}

/** Returns as many of the first records as fit into one file. */
export function takeFitting<Item>(records: readonly Item[]): Item[] {
  let free = MAX_RECORD;
  return records.filter((record) => {
    free -= jsonSize(record);
    return free > 0;
  });
}

async function toChatEntry(
  { item }: TimelineEntry,
  chat: SharedChat,
  withPictures: WithPictures,
): Promise<IdeChatEntry | undefined> {
  switch (item.type) {
    case "user_message": {
      const files = (item.files ?? []).map((file) => `![${file}](${file})`);
      return { k: "user", text: await withPictures(chat, [item.text, ...files].join("\n\n")) };
    }
    case "assistant_message":
      return { k: "assistant", text: await withPictures(chat, separateNestedFences(item.text)) };
    case "tool_call": {
      const { command, filePath, query } = item.detail;
      const summary = (command ?? filePath ?? query)?.slice(0, MAX_DETAIL);
      return { k: "tool", name: item.name, status: item.status, ...(summary && { summary }) };
    }
    case "error":
      return { k: "error", text: item.message };
    case "stopped":
      return { k: "note", text: "Stopped" };
    case "reasoning":
      return undefined;
  }
}

function requestOf(request: PermissionRequest): IdeRequest {
  const { id, kind, title, name, description, detail, input, actions = [] } = request;
  const summary = detail?.command ?? detail?.filePath;
  const text = description ?? input.plan ?? (isRecord(detail?.input) ? formatToolInput(detail.input) : undefined);
  // The phone shows the question below the heading, so the heading must not repeat it.
  const [question] = input.questions ?? [];
  const heading = question?.question === title ? question.header : title;
  return {
    id,
    kind,
    title: heading.slice(0, MAX_DETAIL),
    name,
    ...(summary && { summary: truncateDetail(summary) }),
    ...(text && { description: truncateDetail(text) }),
    ...(input.questions && {
      questions: input.questions.map(({ header, question, options }) => ({ header, question, options: [...options] })),
    }),
    // Omit the deny action, because the phone always offers it.
    actions: actions
      .filter(({ behavior }) => behavior === "allow")
      .map(({ id, label, behavior }) => ({ id, label, behavior })),
  };
}

/** A truncated text ends with a note, so that the user does not allow more than they have read. */
function truncateDetail(text: string): string {
  return text.length > MAX_DETAIL ? text.slice(0, MAX_DETAIL) + CUT_NOTE : text;
}

function previewOf(rows: readonly TimelineEntry[]): string {
  const last = rows.findLast(({ item }) => item.type === "assistant_message" || item.type === "user_message")?.item;
  const text = last && "text" in last ? last.text : "";
  return text
    .slice(0, 10 * MAX_PREVIEW)
    .replace(/[`*#]/g, "")
    .replace(/\s+/g, " ")
    .trim()
    .slice(0, MAX_PREVIEW);
}

function shortenTo<Item extends { readonly text: string }>(item: Item, size: number): Item {
  let { text } = item;
  while (jsonSize({ ...item, text }) + CUT_NOTE.length > size && text) text = text.slice(0, text.length / 2);
  return { ...item, text: text + CUT_NOTE };
}

function jsonSize(value: unknown): number {
  return Buffer.byteLength(JSON.stringify(value));
}
