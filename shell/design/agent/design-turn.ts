import { MAX_PROMPT_LENGTH, type PromptPicture, type RunEvent } from "@shared/design-agent/turns";
import { isRecord } from "@shared/values/is-record";
import { z } from "zod";

const MAX_REQUEST = 64;
const MAX_IMAGES = 6;
/** The base64 length of 5 MiB, with some reserve. */
const MAX_IMAGE_BASE64 = 7 * 1024 * 1024;
const IMAGE_TYPES = ["image/png", "image/jpeg", "image/webp", "image/gif"];

/** The id of a chat on the code application's engines. */
export const SESSION_ID = /^[\w-]{8,80}$/;

const text = z.string().nullable().catch(null);

/** The page's arguments for a prompt. An invalid optional field is treated as missing. */
export const promptInputSchema = z.object({
  folder: z.unknown().optional(),
  agent: text,
  model: text,
  request: z.string().catch("").transform(truncateTo(MAX_REQUEST)),
  thinking: z
    .string()
    .regex(/^[\w.-]{1,40}$/)
    .nullable()
    .catch(null),
  prompt: z
    .string()
    .catch("")
    .transform((prompt) => truncateTo(MAX_PROMPT_LENGTH)(prompt.trim())),
  sessionId: text,
  images: z.array(z.unknown()).catch([]).transform(promptImages),
  title: text,
  auto: z.literal(true).or(z.literal(false)).catch(false),
});

export type EmitRunEvent = (event: RunEvent) => void;

/** A validated prompt for the agent that works in a design's folder. */
export interface DesignTurn extends Omit<z.infer<typeof promptInputSchema>, "folder" | "agent" | "request"> {
  readonly folder: string;
  readonly runId: string;
  readonly emit: EmitRunEvent;
}

function promptImages(values: readonly unknown[]): PromptPicture[] {
  return values
    .filter(isPromptPicture)
    .slice(0, MAX_IMAGES)
    .map(({ data, mimeType }) => ({ data, mimeType }));
}

function isPromptPicture(value: unknown): value is PromptPicture {
  if (!isRecord(value) || typeof value.data !== "string" || typeof value.mimeType !== "string") return false;
  return value.data.length <= MAX_IMAGE_BASE64 && IMAGE_TYPES.includes(value.mimeType);
}

function truncateTo(length: number): (value: string) => string {
  return (value) => value.slice(0, length);
}
