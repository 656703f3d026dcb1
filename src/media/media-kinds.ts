import { baseName } from "@/lib/attachments/attachment-tags";

const RECORDING = /\.(?:ogg|opus|mp3|m4a|wav|aac|flac)$/i;
/**
 * The names that the app gives its own recordings, with the suffix that a repeated name gets. Other WebM files are
 * videos.
 */
const OWN_RECORDING = /^(?:voice-message-.*|(?:dictation|meeting-\d+)(?:-[a-z0-9]+)?)\.webm$/i;
const UPLOADED_VIDEO = /\.(?:mp4|m4v|mov|mkv|avi|wmv|webm)$/i;
const PLAYABLE_VIDEO = /\.(?:mp4|m4v|webm|mov)$/i;

export function isUploadPath(path: string): boolean {
  return /^\/workspace\/uploads\/[^/]+$/.test(path);
}

export function isAudioPath(path: string): boolean {
  return RECORDING.test(path) || OWN_RECORDING.test(baseName(path));
}

export function isUploadedVideoPath(path: string): boolean {
  return isUploadPath(path) && UPLOADED_VIDEO.test(path) && !isAudioPath(path);
}

export function isVideoPath(path: string): boolean {
  return PLAYABLE_VIDEO.test(path);
}
