import { z } from "zod";
import { base64UrlEncode } from "./bytes";
import { TIME_ID_PATTERN } from "./remote-folder";
import { timeOrderedId } from "./time-ordered-id";

/** Limits on what a phone may send. */
export const IDE_REMOTE_LIMITS = { maxSendChars: 8000, maxQuestions: 8, maxAnswerChars: 2000 } as const;

export const IDE_PHOTO_TYPES = ["image/png", "image/jpeg", "image/gif", "image/webp"] as const;

/** The size of each chunk of a photo or media file, in bytes. The last chunk may be smaller. */
export const IDE_UPLOAD_CHUNK_BYTES = 120 * 1024;
/** The maximum size of a photo, in bytes. */
export const IDE_PHOTO_MAX_BYTES = 6 * 1024 * 1024;

const MAX_PHOTOS = 4;
const MAX_UPLOAD_CHUNKS = 64;
const NONCE_BYTES = 18;

/** A photo that was uploaded for a message. */
const ideUploadRefSchema = z.object({
  upload: z.string().regex(TIME_ID_PATTERN),
  chunks: z.number().int().min(1).max(MAX_UPLOAD_CHUNKS),
  mime: z.enum(IDE_PHOTO_TYPES),
});

export type IdeUploadRef = z.infer<typeof ideUploadRefSchema>;

const agentId = z.string().min(1);

/** Invalid photos are dropped, so that they do not block the message. */
const images = z
  .array(z.unknown())
  .transform((all) => {
    const photos = all.flatMap((image) => ideUploadRefSchema.safeParse(image).data ?? []).slice(0, MAX_PHOTOS);
    return photos.length > 0 ? photos : undefined;
  })
  .optional()
  .catch(undefined);

const answers = z
  .record(z.string(), z.unknown())
  .transform((all) =>
    Object.fromEntries(Object.entries(all).filter((entry): entry is [string, string] => typeof entry[1] === "string")),
  );

/** The commands that a phone can send to a shared chat. */
export const ideCommandRequestSchema = z.discriminatedUnion("kind", [
  z.object({ kind: z.literal("send"), agentId, text: z.string(), images }),
  z.object({ kind: z.literal("answer"), agentId, requestId: z.string(), answers }),
  /** `optionId` is the id of an action of the request, "allow" or "deny". */
  z.object({ kind: z.literal("permission"), agentId, requestId: z.string(), optionId: z.string() }),
  z.object({ kind: z.literal("mode"), agentId, modeId: z.string().max(128) }),
  z.object({ kind: z.literal("cancel"), agentId }),
  z.object({ kind: z.literal("open"), agentId, path: z.string().min(1).max(2048) }),
  z.object({ kind: z.literal("page"), agentId, url: z.string().max(2048) }),
]);

export type IdeCommandRequest = z.infer<typeof ideCommandRequestSchema>;

const stampSchema = z.object({ id: z.string().regex(TIME_ID_PATTERN), ts: z.number(), nonce: z.string() });

/** The content of a command file. */
export const ideCommandSchema = ideCommandRequestSchema.and(stampSchema);

export type IdeCommand = IdeCommandRequest & z.infer<typeof stampSchema>;

/** Validates the user's text and adds an id and a time. Throws an error whose message can be shown to the user. */
export function buildIdeCommand(request: IdeCommandRequest, time = Date.now()): IdeCommand {
  return {
    ...toValidRequest(request),
    id: timeOrderedId(time),
    ts: time,
    nonce: base64UrlEncode(crypto.getRandomValues(new Uint8Array(NONCE_BYTES))),
  };
}

function toValidRequest(request: IdeCommandRequest): IdeCommandRequest {
  switch (request.kind) {
    case "send":
      return { ...request, text: toValidMessage(request.text, request.images?.length ?? 0) };
    case "answer":
      return { ...request, answers: toValidAnswers(request.answers) };
    default:
      return request;
  }
}

function toValidMessage(text: string, photos: number): string {
  const { maxSendChars } = IDE_REMOTE_LIMITS;
  if (photos > MAX_PHOTOS) throw new Error(`Send up to ${MAX_PHOTOS} photos at a time`);
  const message = text.trim();
  if (!message && photos === 0) throw new Error("Write a message first");
  if (message.length > maxSendChars)
    throw new Error(`Messages from the phone are limited to ${maxSendChars} characters`);
  return message || (photos === 1 ? "See the attached photo." : "See the attached photos.");
}

function toValidAnswers(answers: Readonly<Record<string, string>>): Record<string, string> {
  const { maxQuestions, maxAnswerChars } = IDE_REMOTE_LIMITS;
  const given = Object.entries(answers).flatMap(([header, answer]) =>
    header && answer.trim() ? [[header, answer.trim()] as const] : [],
  );
  if (given.length === 0) throw new Error("Pick or type an answer first");
  if (given.length > maxQuestions || given.some(([, answer]) => answer.length > maxAnswerChars)) {
    throw new Error(`Answers from the phone are limited to ${maxAnswerChars} characters`);
  }
  return Object.fromEntries(given);
}
