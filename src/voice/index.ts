export { type Dictation, useDictation } from "./dictation/use-dictation";
export { MeetingCaptureButton } from "./meeting/meeting-capture-button";
export { useVoiceMessage, type VoiceMessageRecorder } from "./messages/use-voice-message";
export { type VoiceMessage, voiceMessageText } from "./messages/voice-message";
export { SonvikKeyConnect } from "./sonvik-key-connect";
