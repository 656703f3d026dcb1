import { z } from "zod";
import { AGENT_FILE_PATTERN, HEX32_PATTERN } from "./remote-folder";

/** The records that the computer writes. Readers accept unknown fields, statuses and chat items of later versions. */

/** Followed by a media id, the source of a picture that is on the computer. */
export const IDE_MEDIA_PREFIX = "ide-media:";

/** A larger file could not be shown on the phone. */
export const IDE_MEDIA_MAX_CHUNKS = 70;

const ideQuestionSchema = z.object({
  /** The key of its answer. */
  header: z.string(),
  question: z.string(),
  options: z.array(z.object({ label: z.string(), description: z.string().optional() })).default([]),
  multiSelect: z.boolean().optional(),
});

export type IdeQuestion = z.infer<typeof ideQuestionSchema>;

const ideRequestSchema = z.object({
  id: z.string(),
  /** "question"; anything else is a permission request. */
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
  /** The chat's own file, below the folder. */
  file: z.string().regex(AGENT_FILE_PATTERN),
  title: z.string().optional(),
  /** "running", "initializing", "error" or "closed"; anything else is idle. */
  status: z.string(),
  pending: z.array(ideRequestSchema).default([]),
  /** "permission" or "error" if the chat needs the user. */
  attentionReason: z.string().optional(),
  project: z.string().optional(),
  branch: z.string().optional(),
  cwd: z.string().optional(),
  preview: z.string().optional(),
  mode: ideModeSchema.optional(),
  /** Missing if Orvane Code is too old to open files and pages for the phone. */
  modes: z.array(ideModeSchema).optional(),
});

/** One chat that is shared with the phone. */
export type IdeAgentSummary = z.infer<typeof ideAgentSummarySchema>;

/** The record of `state.json`. */
export const ideRemoteStateSchema = z.object({
  /** When the computer wrote it, as an ISO time. */
  at: z.string(),
  host: z.string().optional(),
  /** A chat that the phone opens, once for each `at`. */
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
    /** "running" or "pending"; "failed" or "error"; anything else is done. */
    status: z.string(),
    /** Each an https address, or `IDE_MEDIA_PREFIX` and a media id. */
    images: z.array(z.string()).optional(),
  }),
  z.object({ k: z.literal("todo"), items: z.array(z.object({ text, done: z.boolean() })) }),
  z.object({ k: z.literal("error"), text }),
  z.object({ k: z.literal("note"), text }),
]);

/** One item of a chat's transcript. */
export type IdeChatEntry = z.infer<typeof ideChatEntrySchema>;

/** The record of an agent file. */
export const ideAgentDetailSchema = z.object({
  /** Rises with every change. */
  rev: z.number(),
  agent: ideAgentSummarySchema,
  /** Oldest first. */
  items: z
    .array(z.unknown())
    .transform((items) => items.flatMap((item) => ideChatEntrySchema.safeParse(item).data ?? [])),
  /** Set if earlier items did not fit. */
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

/** The record of a result file. */
export const ideCommandResultSchema = z.object({
  ok: z.boolean(),
  /** Why the computer did not do it, in words for the user. */
  error: z.string().optional(),
  /** Set if a message waits for the running turn to end. */
  note: z.string().optional(),
  /** For "open" and "page". */
  media: ideMediaRefSchema.optional(),
});

export type IdeCommandResult = z.infer<typeof ideCommandResultSchema>;

/** The record of a media file. Its chunks follow in files of their own. */
export const ideMediaHeaderSchema = z.object({
  /** Up to `IDE_MEDIA_MAX_CHUNKS`. */
  chunks: z.number(),
  /** The size of all chunks together. */
  bytes: z.number(),
  mime: z.string(),
  name: z.string().optional(),
});

/** A piece of a photo or of media, as padded base64. */
export const ideChunkSchema = z.object({ data: z.string() });
