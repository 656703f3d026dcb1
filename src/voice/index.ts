import { lazy } from "@/lib/language/use-language";

export { FaceToFaceButton, FaceToFaceTip } from "./calls/call-buttons";
export { LiveCallHost } from "./calls/live-call-host";
export { CallTranscriptMessage } from "./calls/transcript/call-transcript-message";
export { type Dictation, useDictation } from "./dictation/use-dictation";
export { GroupCallMount, VoiceCallMount } from "./hands-free/call-mounts";
export { MeetingCaptureButton } from "./meeting/meeting-capture-button";
export { useVoiceMessage, type VoiceMessageRecorder } from "./messages/use-voice-message";
export { type VoiceMessage, voiceMessageText } from "./messages/voice-message";
export { readRepliesAloud } from "./read-aloud/read-replies";
export { SonvikKeyConnect } from "./sonvik-key-connect";

/** Loads on first use. Render it inside a `Suspense`. */
export const VoiceEngineSettings = lazy(async () => ({
  default: (await import("./settings/voice-engine-settings")).VoiceEngineSettings,
}));
