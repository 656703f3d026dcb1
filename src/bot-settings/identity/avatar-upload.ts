import { ignored } from "@shared/errors/ignored";
import type { OrganizationBranding } from "@shared/organization/branding";
import { decodeBase64 } from "@shared/values/base64";
import { uploadImageAttachment } from "@/lib/attachments/image-attachment";
import { storedAttachmentUrl } from "@/mascot/avatar-fields";

export const AVATAR_FILE_TYPES = "image/png,image/jpeg,image/gif,image/webp";

/** Uploads a picture and returns its `avatarUrl`. Throws a user-facing error if the file cannot be used. */
export async function uploadAvatarFile(file: File): Promise<string> {
  const image = await uploadImageAttachment(file);
  if (!image || !(await isDecodable(file))) throw new Error("Choose a PNG, JPEG, GIF, or WebP image");
  const url = storedAttachmentUrl(image.path);
  if (!url) throw new Error("The uploaded image could not be used as an avatar");
  return url;
}

export function iconFile({ id, image }: OrganizationBranding["icons"][number]): File {
  const bytes = decodeBase64(image.slice(image.indexOf(",") + 1));
  return new File([bytes], `${id}.png`, { type: "image/png" });
}

/** A file's type comes from its name, so only decoding shows whether it is a picture. */
export async function isDecodable(file: File): Promise<boolean> {
  const bitmap = await createImageBitmap(file).catch(ignored("the caller reports that the file is not an image"));
  bitmap?.close();
  return bitmap !== undefined;
}
