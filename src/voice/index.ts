export { FaceToFaceButton, FaceToFaceTip } from "./calls/call-buttons";
export { LiveCallHost } from "./calls/live-call-host";
export { CallTranscriptMessage } from "./calls/transcript/call-transcript-message";
export { type Dictation, useDictation } from "./dictation/use-dictation";
export { MeetingCaptureButton } from "./meeting/meeting-capture-button";
export { useVoiceMessage, type VoiceMessageRecorder } from "./messages/use-voice-message";
export { type VoiceMessage, voiceMessageText } from "./messages/voice-message";
export { SonvikKeyConnect } from "./sonvik-key-connect";
