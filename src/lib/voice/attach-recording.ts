import { uploadFileAttachment } from "@/lib/attachments/file-attachment";
import { whileAttaching } from "@/lib/drafts/attaching";
import { addDraftAttachments } from "@/lib/drafts/drafts";
import { translate } from "@/lib/language/translate";
import { showError } from "@/lib/notices/notices";
import { recordingExtension } from "./recorder";

/**
 * Attaches a recording to a draft. If that fails, a notice offers a retry until it succeeds, because the recording is
 * not stored anywhere else.
 */
export function attachRecording(draftId: string, recording: File): void {
  let target = draftId;
  whileAttaching(draftId, async (attaching) => {
    const attachment = await uploadFileAttachment(recording).finally(() => {
      target = attaching.draftId;
    });
    if (attachment) addDraftAttachments(target, [attachment]);
  }).catch((error) =>
    showError(error, {
      title: translate("voice.uploadFailed"),
      action: { label: translate("common.tryAgain"), run: () => attachRecording(target, recording) },
      shownMs: Number.POSITIVE_INFINITY,
    }),
  );
}

/** Converts a recording to a file. `name` has no extension. */
export function recordingFile(recording: Blob, name: string): File {
  const type = recording.type.split(";")[0] || "audio/webm";
  return new File([recording], `${name}.${recordingExtension(recording)}`, { type });
}
