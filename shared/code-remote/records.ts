import { z } from "zod";
import { AGENT_FILE_PATTERN, HEX32_PATTERN } from "./remote-folder";

/**
 * The records that the computer writes for the phone. Readers must accept unknown fields, statuses and chat items,
 * which later versions may add.
 */

/** The prefix of an image source that refers to a file on the computer; a media id follows it. */
export const IDE_MEDIA_PREFIX = "ide-media:";

/** The maximum number of chunks in a media file. The phone could not display a larger file. */
export const IDE_MEDIA_MAX_CHUNKS = 70;

const ideQuestionSchema = z.object({
  /** The key under which the answer to this question is returned. */
  header: z.string(),
  question: z.string(),
  options: z.array(z.object({ label: z.string(), description: z.string().optional() })).default([]),
  multiSelect: z.boolean().optional(),
});

export type IdeQuestion = z.infer<typeof ideQuestionSchema>;

const ideRequestSchema = z.object({
  id: z.string(),
  /** "question" for a question; any other value is a permission request. */
  kind: z.string(),
  title: z.string().optional(),
  name: z.string(),
  /** A short technical detail, such as a command line or a path. */
  summary: z.string().optional(),
  description: z.string().optional(),
  questions: z.array(ideQuestionSchema).optional(),
  actions: z.array(z.object({ id: z.string(), label: z.string(), behavior: z.string() })).default([]),
});

/** A permission request or question that waits for the user. */
export type IdeRequest = z.infer<typeof ideRequestSchema>;

const ideModeSchema = z.object({ id: z.string(), label: z.string() });

const ideAgentSummarySchema = z.object({
  id: z.string().min(1).max(256),
  /** The path of the file with the chat's transcript, relative to the remote folder. */
  file: z.string().regex(AGENT_FILE_PATTERN),
  title: z.string().optional(),
  /** The chat's state: "running", "initializing", "error" or "closed". Any other value means idle. */
  status: z.string(),
  pending: z.array(ideRequestSchema).default([]),
  /** The reason why the chat needs the user: "permission" or "error". */
  attentionReason: z.string().optional(),
  project: z.string().optional(),
  branch: z.string().optional(),
  cwd: z.string().optional(),
  preview: z.string().optional(),
  mode: ideModeSchema.optional(),
  /** The modes of the chat. Undefined if Orvane Code is too old to open files and pages for the phone. */
  modes: z.array(ideModeSchema).optional(),
});

/** One chat that is shared with the phone. */
export type IdeAgentSummary = z.infer<typeof ideAgentSummarySchema>;

/** The content of `state.json`. */
export const ideRemoteStateSchema = z.object({
  /** When the computer wrote the file, as an ISO time. */
  at: z.string(),
  host: z.string().optional(),
  /** Asks the phone to open a chat. The phone does so once for each value of `at`. */
  focus: z.object({ agentId: z.string(), at: z.string() }).optional(),
  agents: z.array(ideAgentSummarySchema),
});

export type IdeRemoteState = z.infer<typeof ideRemoteStateSchema>;

const text = z.string();

const ideChatEntrySchema = z.discriminatedUnion("k", [
  z.object({ k: z.literal("user"), text }),
  z.object({ k: z.literal("assistant"), text }),
  z.object({
    k: z.literal("tool"),
    name: z.string(),
    summary: z.string().optional(),
    /** "running" or "pending" while active, "failed" or "error" after a failure; any other value means done. */
    status: z.string(),
    /** Image sources: https URLs, or `IDE_MEDIA_PREFIX` followed by a media id. */
    images: z.array(z.string()).optional(),
  }),
  z.object({ k: z.literal("todo"), items: z.array(z.object({ text, done: z.boolean() })) }),
  z.object({ k: z.literal("error"), text }),
  z.object({ k: z.literal("note"), text }),
]);

/** One item of a chat's transcript. */
export type IdeChatEntry = z.infer<typeof ideChatEntrySchema>;

/** The content of an agent file: a chat with its transcript. */
export const ideAgentDetailSchema = z.object({
  /** The revision, which increases with every change. */
  rev: z.number(),
  agent: ideAgentSummarySchema,
  /** The transcript's items, oldest first. */
  items: z
    .array(z.unknown())
    .transform((items) => items.flatMap((item) => ideChatEntrySchema.safeParse(item).data ?? [])),
  /** Set if earlier items were left out for lack of space. */
  truncated: z.boolean().optional(),
});

export type IdeAgentDetail = z.infer<typeof ideAgentDetailSchema>;

const ideMediaRefSchema = z.object({
  id: z.string().regex(HEX32_PATTERN),
  name: z.string(),
  mime: z.string().optional(),
});

/** A file of the computer that the phone can fetch. */
export type IdeMediaRef = z.infer<typeof ideMediaRefSchema>;

/** The content of a result file: the outcome of one command. */
export const ideCommandResultSchema = z.object({
  ok: z.boolean(),
  /** The reason why the command failed, as text for the user. */
  error: z.string().optional(),
  /** A note for the user, set if a message waits for the running turn to end. */
  note: z.string().optional(),
  /** The requested file or page; only for the commands "open" and "page". */
  media: ideMediaRefSchema.optional(),
});

export type IdeCommandResult = z.infer<typeof ideCommandResultSchema>;

/** The content of a media file's header. Each chunk is in a file of its own. */
export const ideMediaHeaderSchema = z.object({
  /** The number of chunks, at most `IDE_MEDIA_MAX_CHUNKS`. */
  chunks: z.number(),
  /** The total size of all chunks, in bytes. */
  bytes: z.number(),
  mime: z.string(),
  name: z.string().optional(),
});

/** One chunk of a photo or media file, as padded base64. */
export const ideChunkSchema = z.object({ data: z.string() });
