import { VOICE_MESSAGE_NOTE } from "@shared/voice/voice-message-note";
import { type FileAttachment, uploadFileAttachment } from "@/lib/attachments/file-attachment";
import { translate } from "@/lib/language/translate";
import { recordingExtension } from "@/lib/voice/recorder";
import { transcribeAudio } from "@/lib/voice/transcribe-audio";

/** A recording with its words, as far as each could be had. */
export interface VoiceMessage {
  readonly transcript: string;
  readonly attachment: FileAttachment | null;
}

/** Uploads and transcribes a recording at the same time. Never rejects. */
export async function readVoiceMessage(recording: Blob): Promise<VoiceMessage> {
  const type = recording.type.split(";")[0] || "audio/webm";
  const time = new Date().toISOString().slice(0, 19).replace(/[T:]/g, "-");
  const file = new File([recording], `voice-message-${time}.${recordingExtension(recording)}`, { type });
  const [attachment, transcript] = await Promise.all([
    uploadFileAttachment(file).catch((error) => {
      console.warn("[voice] the recording could not be uploaded:", error);
      return null;
    }),
    transcribeAudio(recording).catch((error) => {
      console.warn("[voice] the recording could not be transcribed:", error);
      return "";
    }),
  ]);
  return { attachment, transcript };
}

/** The message text for the agent. `stripVoiceMessageNote` removes its note for display. */
export function voiceMessageText(transcript: string): string {
  if (!/[\p{L}\p{N}]/u.test(transcript)) return `🎤 ${translate("voice.noTranscript")}`;
  return `🎤 ${transcript.trim()}\n\n${VOICE_MESSAGE_NOTE}`;
}
