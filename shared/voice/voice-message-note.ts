/** A note for the agent that is appended to a voice message's prompt, and removed before the message is displayed. */
export const VOICE_MESSAGE_NOTE =
  "(Voice message: the words above are its transcript — reply to them. The recording is attached for reference only; there is no need to play it.)";

export function stripVoiceMessageNote(text: string): string {
  if (!text.includes(VOICE_MESSAGE_NOTE)) return text;
  return text
    .replace(VOICE_MESSAGE_NOTE, "")
    .replace(/\n{3,}/g, "\n\n")
    .trimEnd();
}
