import { attachmentUrl } from "@/lib/attachments/attachment-url";
import type { Bot } from "@/lib/records/bot";

/** How a bot's avatar is shown: as its mascot, or as an uploaded image cropped to a shape. */
export const AVATAR_CROPS = ["mascot", "circle", "rounded", "square"] as const;

export type AvatarCrop = (typeof AVATAR_CROPS)[number];

/** Only uploaded attachments are accepted as avatar images. */
const ATTACHMENT_URL_PATTERN = /^\/api\/attachments\/[A-Za-z0-9-]+\.(?:png|jpg|gif|webp)$/;

export function avatarFields({ avatarCrop, avatarUrl }: Partial<Pick<Bot, "avatarCrop" | "avatarUrl">>): {
  readonly crop: AvatarCrop;
  readonly url?: string;
} {
  return {
    crop: AVATAR_CROPS.find((crop) => crop === avatarCrop) ?? "mascot",
    url: avatarUrl && ATTACHMENT_URL_PATTERN.test(avatarUrl) ? avatarUrl : undefined,
  };
}

/** The `avatarUrl` for an uploaded image's path, or null if that file cannot be used as an avatar. */
export function storedAttachmentUrl(path: string): string | null {
  const url = attachmentUrl(path);
  return ATTACHMENT_URL_PATTERN.test(url) ? url : null;
}
