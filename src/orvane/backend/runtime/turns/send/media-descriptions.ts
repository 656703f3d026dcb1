import { z } from "zod";
import { baseName, extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { getToken } from "@/lib/session/identity";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { getCachedUpload } from "../../uploads/upload-cache";

/** A recording or a video, which an agent cannot play. */
export interface MediaAttachment {
  readonly filename: string;
  readonly mime: string;
  readonly bytes: Uint8Array<ArrayBuffer>;
  /** The platform's service that puts it into words. */
  readonly endpoint: string;
}

const DESCRIBING_LASTS_MS = 3 * 60_000;

const DESCRIBE_PROMPT =
  "Describe this attachment completely for the agent the person sent it to; they will answer questions about it from your text alone.";
const LEAD =
  "The person attached media you cannot play directly. Orvane described it for you below; answer from these descriptions (the files are also in /workspace/uploads).";

const answerSchema = z.object({ descriptions: z.tuple([z.object({ description: z.string() })], z.unknown()) });

/**
 * What the agent is told of a message's recordings and videos. Nothing when there are none, and none of what could not
 * be described.
 */
export async function mediaDescriptionsBlock(text: string): Promise<string | undefined> {
  const media = mediaAttachmentsOf(text);
  const token = media.length > 0 ? await getToken() : undefined;
  if (!token) return undefined;
  const described = await Promise.all(media.map((attachment) => elementOf(attachment, token)));
  const elements = described.filter((element) => element !== undefined);
  return elements.length > 0
    ? `${LEAD}\n<media_descriptions>\n${elements.join("\n")}\n</media_descriptions>`
    : undefined;
}

/** The recordings and videos of a message that are still held here. Voice messages come with their own words. */
export function mediaAttachmentsOf(text: string): readonly MediaAttachment[] {
  return extractAttachmentTags(text).files.flatMap(({ path, name }) => {
    const cached = getCachedUpload(baseName(path));
    const kind = /^(audio|video)\//.exec(cached?.mime ?? "")?.[1];
    if (!cached || !kind || /^voice-message-/i.test(cached.name)) return [];
    return { filename: name, mime: cached.mime, bytes: cached.bytes, endpoint: `${kind}-understanding/describe` };
  });
}

async function elementOf(attachment: MediaAttachment, token: string): Promise<string | undefined> {
  const { filename, mime } = attachment;
  const description = await describeMedia(attachment, token).catch((problem) => {
    console.warn(`[orvane media] could not describe ${filename}:`, problem);
    return undefined;
  });
  const attributes = `filename="${escapedValue(filename)}" mime="${escapedValue(mime)}"`;
  return description && `<media_description ${attributes}>\n${escaped(description)}\n</media_description>`;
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
    signal: AbortSignal.timeout(DESCRIBING_LASTS_MS),
  });
  if (!response.ok) {
    console.warn(`[orvane media] ${endpoint} answered ${response.status} for ${filename}`);
    return undefined;
  }
  const answer = answerSchema.safeParse(await response.json().catch(() => undefined)).data;
  return answer?.descriptions[0].description.trim() || undefined;
}

function escaped(text: string): string {
  return text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;");
}

function escapedValue(text: string): string {
  return escaped(text).replaceAll('"', "&quot;");
}
