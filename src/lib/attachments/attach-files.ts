import { ignored } from "@shared/errors/ignored";
import type { DraftAttachment } from "./draft-attachment";
import { fileAttachment, uploadFileAttachment } from "./file-attachment";
import { isSupportedImage } from "./image-attachment";

export interface AttachOptions {
  /** Handles an image file. Omit it if the engine cannot read images; they are then treated as ordinary files. */
  readonly takeImage?: (file: File) => Promise<void>;
  /** Why there is no `takeImage`, shown for an image that cannot be attached as an ordinary file either. */
  readonly imagesError?: string;
  /** Set only for a thread that runs on this computer, where the bot can read a file from its local path. */
  readonly localPathOf?: (file: File) => Promise<string>;
}

export interface AttachedFiles {
  /** The attached files, in the order of the input files. */
  readonly attachments: readonly DraftAttachment[];
  /** An error message naming the files that could not be attached, and why. */
  readonly notice: string | null;
}

/** Attaches each file independently, so one failure does not block the others. */
export async function attachFiles(files: readonly File[], options: AttachOptions): Promise<AttachedFiles> {
  const outcomes = await Promise.all(files.map((file) => attachFile(file, options)));
  const attachments = outcomes.flatMap((outcome) => (outcome.kind === "attached" ? outcome.attachments : []));
  const rejected = outcomes.flatMap((outcome) => (outcome.kind === "rejected" ? outcome.name : []));
  const errors = outcomes.flatMap((outcome) => (outcome.kind === "failed" ? outcome.error : [])).join("; ");
  if (rejected.length === 0) return { attachments, notice: errors || null };
  const unsupported = `Unable to attach ${rejected.join(", ")}. Choose a supported image, document, or audio file.`;
  return { attachments, notice: errors ? `${unsupported} (${errors})` : unsupported };
}

type Outcome =
  | { readonly kind: "attached"; readonly attachments: readonly DraftAttachment[] }
  | { readonly kind: "rejected"; readonly name: string }
  | { readonly kind: "failed"; readonly error: string };

async function attachFile(file: File, { takeImage, imagesError, localPathOf }: AttachOptions): Promise<Outcome> {
  const rejected: Outcome = { kind: "rejected", name: file.name };
  const path = await localPathOf?.(file).catch(ignored("the file is uploaded instead", ""));
  // A dropped folder is also a `File`. It is recognised only by a failed read.
  if (!(await isReadable(file))) return path ? attachedOutcome(fileAttachment(file.name, path, file.size)) : rejected;
  try {
    if (takeImage && isSupportedImage(file)) {
      await takeImage(file);
      return { kind: "attached", attachments: [] };
    }
    const uploaded = await uploadFileAttachment(file);
    if (uploaded) return attachedOutcome(uploaded);
    if (path) return attachedOutcome(fileAttachment(file.name, path, file.size));
    return imagesError && isSupportedImage(file) ? { kind: "failed", error: `${file.name}: ${imagesError}` } : rejected;
  } catch (failure) {
    const reason = (failure instanceof Error && failure.message) || "upload failed";
    return { kind: "failed", error: reason.startsWith(file.name) ? reason : `${file.name}: ${reason}` };
  }
}

function attachedOutcome(attachment: DraftAttachment): Outcome {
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
