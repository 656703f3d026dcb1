import type { DraftAttachment } from "./draft-attachment";
import { fileAttachment, uploadFileAttachment } from "./file-attachment";
import { baseType } from "./file-types";
import { isSupportedImage } from "./image-attachment";
import { pasteAttachment } from "./paste";

export interface AttachOptions {
  /** Takes a picture over; missing where pictures cannot be read. Then a picture is a file like any other. */
  readonly takeImage?: (file: File) => Promise<void>;
  /** Only for a thread that works on this computer, where a file can be read in its place. */
  readonly localPathOf?: (file: File) => Promise<string>;
}

export interface AttachedFiles {
  /** In the order of the files. */
  readonly attachments: readonly DraftAttachment[];
  /** Which files could not be attached, and why. */
  readonly notice: string | null;
}

/** A file that cannot be uploaded goes in as text up to this size. */
const LARGEST_TEXT = 512 * 1024;

/** Attaches whatever can be; one bad file holds up no other. */
export async function attachFiles(files: readonly File[], options: AttachOptions): Promise<AttachedFiles> {
  const outcomes = await Promise.all(files.map((file) => attachFile(file, options)));
  const attachments = outcomes.flatMap((outcome) => (outcome.kind === "attached" ? outcome.attachments : []));
  const rejected = outcomes.flatMap((outcome) => (outcome.kind === "rejected" ? outcome.name : []));
  const problems = outcomes.flatMap((outcome) => (outcome.kind === "failed" ? outcome.problem : [])).join("; ");
  if (rejected.length === 0) return { attachments, notice: problems || null };
  const refusal = `Unable to attach ${rejected.join(", ")}. Choose a supported image, document, or audio file.`;
  return { attachments, notice: problems ? `${refusal} (${problems})` : refusal };
}

type Outcome =
  | { readonly kind: "attached"; readonly attachments: readonly DraftAttachment[] }
  | { readonly kind: "rejected"; readonly name: string }
  | { readonly kind: "failed"; readonly problem: string };

async function attachFile(file: File, { takeImage, localPathOf }: AttachOptions): Promise<Outcome> {
  const rejected: Outcome = { kind: "rejected", name: file.name };
  const path = await localPathOf?.(file).catch(() => "");
  // A folder looks like a file until it is read.
  if (!(await isReadable(file))) return path ? attached(fileAttachment(file.name, path, file.size)) : rejected;
  try {
    if (takeImage && isSupportedImage(file)) {
      await takeImage(file);
      return { kind: "attached", attachments: [] };
    }
    const uploaded = await uploadFileAttachment(file);
    if (uploaded) return attached(uploaded);
    if (path) return attached(fileAttachment(file.name, path, file.size));
    return isSmallText(file) ? attached(pasteAttachment(await file.text())) : rejected;
  } catch (failure) {
    const reason = (failure instanceof Error && failure.message) || "upload failed";
    return { kind: "failed", problem: reason.startsWith(file.name) ? reason : `${file.name}: ${reason}` };
  }
}

function attached(attachment: DraftAttachment): Outcome {
  return { kind: "attached", attachments: [attachment] };
}

async function isReadable(file: File): Promise<boolean> {
  return file
    .slice(0, 1)
    .arrayBuffer()
    .then(
      () => true,
      () => false,
    );
}

function isSmallText({ type, size }: File): boolean {
  const isText = type.startsWith("text/") || baseType(type) === "application/json";
  return isText && size <= LARGEST_TEXT;
}
