import { attachmentUrl } from "@/lib/attachments/attachment-url";
import type { Bot } from "@/lib/records/bot";

/** How a bot shows itself: as its mascot, or as an uploaded picture cut to a shape. */
export const AVATAR_CROPS = ["mascot", "circle", "rounded", "square"] as const;

export type AvatarCrop = (typeof AVATAR_CROPS)[number];

/** Only pictures that the person uploaded are shown. */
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

/** The address of an uploaded picture for `avatarUrl`, or null when no bot could show it. */
export function storedAttachmentUrl(path: string): string | null {
  const url = attachmentUrl(path);
  return ATTACHMENT_URL_PATTERN.test(url) ? url : null;
}
