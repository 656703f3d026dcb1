import type { MessageKey } from "@/lib/language/translate";
import { stopTracks } from "@/lib/voice/microphones";

export type ScreenShareResult = { readonly ok: true; readonly stream: MediaStream } | ScreenShareFailure;

export interface ScreenShareFailure {
  readonly ok: false;
  readonly phase: "cancelled" | "unavailable" | "error";
  readonly messageKey: MessageKey;
}

interface ScreenShareRequest {
  /** Tells the shell to permit one screen request. Returns whether it did. */
  readonly beginIntent: () => boolean;
  readonly getDisplayMedia: (options: DisplayMediaStreamOptions) => Promise<MediaStream>;
}

/** Opens the system's screen picker and returns a video stream without audio. Never rejects. */
export async function requestScreenShare({
  beginIntent,
  getDisplayMedia,
}: ScreenShareRequest): Promise<ScreenShareResult> {
  try {
    if (!beginIntent()) return { ok: false, phase: "unavailable", messageKey: "computer.screen.unavailableWindow" };
    const stream = await getDisplayMedia({ video: true, audio: false });
    if (stream.getVideoTracks().length > 0) return { ok: true, stream };
    stopTracks(stream);
    return { ok: false, phase: "unavailable", messageKey: "computer.screen.noVideoTrack" };
  } catch (error) {
    return classifyDisplayMediaError(error);
  }
}

function classifyDisplayMediaError(error: unknown): ScreenShareFailure {
  switch (error instanceof DOMException ? error.name : "") {
    case "NotAllowedError":
    case "AbortError":
      return { ok: false, phase: "cancelled", messageKey: "computer.screen.cancelled" };
    case "NotFoundError":
    case "NotReadableError":
    case "NotSupportedError":
    case "SecurityError":
      return { ok: false, phase: "unavailable", messageKey: "computer.screen.unavailableNow" };
    default:
      return { ok: false, phase: "error", messageKey: "computer.screen.error" };
  }
}
