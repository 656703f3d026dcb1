import { ignored } from "@shared/errors/ignored";
import { escapeAttribute, escapeText } from "@shared/values/escape-html";
import { z } from "zod";
import { baseName, extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { getToken } from "@/lib/session/identity";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { getCachedUpload } from "../../uploads/upload-cache";

/** An audio or video attachment, which the agent cannot play itself. */
interface MediaAttachment {
  readonly filename: string;
  readonly mime: string;
  readonly bytes: Uint8Array<ArrayBuffer>;
  /** The platform endpoint that converts the file to a text description. */
  readonly endpoint: string;
}

const DESCRIBE_TIMEOUT_MS = 3 * 60_000;

const DESCRIBE_PROMPT =
  "Describe this attachment completely for the agent the person sent it to; they will answer questions about it from your text alone.";
const LEAD =
  "The person attached media you cannot play directly. Orvane described it for you below; answer from these descriptions (the files are also in /workspace/uploads).";

const responseSchema = z.object({ descriptions: z.tuple([z.object({ description: z.string() })], z.unknown()) });

/**
 * Builds the prompt note that describes a message's audio and video attachments. Attachments that fail are left out;
 * undefined if none is left.
 */
export async function mediaDescriptionsBlock(text: string): Promise<string | undefined> {
  const media = mediaAttachmentsOf(text);
  const token = media.length > 0 ? await getToken() : undefined;
  if (!token) return undefined;
  const described = await Promise.all(media.map((attachment) => describeAsElement(attachment, token)));
  const elements = described.filter((element) => element !== undefined);
  return elements.length > 0
    ? `${LEAD}\n<media_descriptions>\n${elements.join("\n")}\n</media_descriptions>`
    : undefined;
}

/**
 * A message's cached audio and video attachments. Voice messages are excluded because they carry their own transcript.
 */
function mediaAttachmentsOf(text: string): readonly MediaAttachment[] {
  return extractAttachmentTags(text).files.flatMap(({ path, name }) => {
    const cached = getCachedUpload(baseName(path));
    const kind = /^(audio|video)\//.exec(cached?.mime ?? "")?.[1];
    if (!cached || !kind || /^voice-message-/i.test(cached.name)) return [];
    return { filename: name, mime: cached.mime, bytes: cached.bytes, endpoint: `${kind}-understanding/describe` };
  });
}

async function describeAsElement(attachment: MediaAttachment, token: string): Promise<string | undefined> {
  const { filename, mime } = attachment;
  const description = await describeMedia(attachment, token).catch((error) => {
    console.warn(`[orvane media] could not describe ${filename}:`, error);
    return undefined;
  });
  const attributes = `filename="${escapeAttribute(filename)}" mime="${escapeAttribute(mime)}"`;
  return description && `<media_description ${attributes}>\n${escapeText(description)}\n</media_description>`;
}

async function describeMedia(
  { filename, mime, bytes, endpoint }: MediaAttachment,
  token: string,
): Promise<string | undefined> {
  const form = new FormData();
  form.set("prompt", DESCRIBE_PROMPT);
  form.set("files", new Blob([bytes], { type: mime }), filename);
  const response = await fetch(`${APP_CONFIG.backendUrl}/${endpoint}`, {
    method: "POST",
    headers: { authorization: `Bearer ${token}` },
    body: form,
    signal: AbortSignal.timeout(DESCRIBE_TIMEOUT_MS),
  });
  if (!response.ok) {
    console.warn(`[orvane media] ${endpoint} answered ${response.status} for ${filename}`);
    return undefined;
  }
  const parsed = responseSchema.safeParse(
    await response.json().catch(ignored("a response without JSON has no description")),
  ).data;
  return parsed?.descriptions[0].description.trim() || undefined;
}
