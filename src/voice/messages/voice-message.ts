import { VOICE_MESSAGE_NOTE } from "@shared/voice/voice-message-note";
import { type FileAttachment, uploadFileAttachment } from "@/lib/attachments/file-attachment";
import { translate } from "@/lib/language/translate";
import { confirmPageCloseDuring } from "@/lib/local-api/confirm-leaving";
import { recordingFile } from "@/lib/voice/attach-recording";
import { transcribeAudio } from "@/lib/voice/transcribe-audio";

/** A recording and its transcript. Either can be missing, because uploading and transcribing fail independently. */
export interface VoiceMessage {
  readonly transcript: string;
  /** The uploaded recording; null if the upload failed. */
  readonly attachment: FileAttachment | null;
  readonly recording: File;
}

/** Uploads and transcribes a recording at the same time. Never rejects. */
export async function createVoiceMessage(recording: Blob): Promise<VoiceMessage> {
  const time = new Date().toISOString().slice(0, 19).replace(/[T:]/g, "-");
  const file = recordingFile(recording, `voice-message-${time}`);
  const uploading = uploadFileAttachment(file).catch((error) => {
    console.warn("[voice] the recording could not be uploaded:", error);
    return null;
  });
  const transcribing = transcribeAudio(recording).catch((error) => {
    console.warn("[voice] the recording could not be transcribed:", error);
    return "";
  });
  const [attachment, transcript] = await confirmPageCloseDuring(Promise.all([uploading, transcribing]));
  return { attachment, transcript, recording: file };
}

/** The message text for the agent. `withoutPromptMarks` removes its note for display. */
export function voiceMessageText(transcript: string): string {
  if (!/[\p{L}\p{N}]/u.test(transcript)) return `🎤 ${translate("voice.noTranscript")}`;
  return `🎤 ${transcript.trim()}\n\n${VOICE_MESSAGE_NOTE}`;
}
