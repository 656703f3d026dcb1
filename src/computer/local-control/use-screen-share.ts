import { useEffect, useRef, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import type { MessageKey } from "@/lib/language/translate";
import { stopTracks } from "@/lib/voice/microphones";
import { requestScreenShare, type ScreenShareFailure } from "./request-screen-share";

type SharePhase = "idle" | "requesting" | "streaming" | "ended" | ScreenShareFailure["phase"];

/**
 * A private preview of the user's own screen. It ends when the component unmounts. If starts and stops overlap, the
 * latest wins.
 */
export function useScreenShare(isAvailable: boolean) {
  const [state, setState] = useState<{ phase: SharePhase; messageKey: MessageKey; source?: string }>({
    phase: "idle",
    messageKey: "computer.screen.idle",
  });
  const video = useRef<HTMLVideoElement>(null);
  const stream = useRef<MediaStream>(undefined);
  const attempts = useRef(0);

  /** Ends the current stream and cancels any pending start. */
  function endStream(): void {
    attempts.current++;
    if (stream.current) stopTracks(stream.current);
    stream.current = undefined;
    if (video.current) video.current.srcObject = null;
  }
  function finishShare(phase: SharePhase, messageKey: MessageKey): void {
    endStream();
    setState({ phase, messageKey });
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: it reads refs only
  useEffect(() => endStream, []);

  async function startShare(): Promise<void> {
    const beginIntent = desktopBridge()?.beginScreenPreviewIntent;
    const devices = navigator.mediaDevices;
    if (!isAvailable || !beginIntent || !devices?.getDisplayMedia) {
      return finishShare("unavailable", "computer.screen.unavailable");
    }
    finishShare("requesting", "computer.screen.waiting");
    const attempt = attempts.current;
    const isCurrent = () => attempts.current === attempt;
    const result = await requestScreenShare({
      beginIntent,
      getDisplayMedia: (options) => devices.getDisplayMedia(options),
    });
    if (!isCurrent()) {
      if (result.ok) stopTracks(result.stream);
      return;
    }
    if (!result.ok) return setState(result);
    stream.current = result.stream;
    const [track] = result.stream.getVideoTracks();
    track?.addEventListener("ended", () => isCurrent() && finishShare("ended", "computer.screen.ended"), {
      once: true,
    });
    try {
      if (!video.current) throw new Error("The preview has no video element");
      video.current.srcObject = result.stream;
      await video.current.play();
    } catch {
      if (isCurrent()) finishShare("error", "computer.screen.displayFailed");
      return;
    }
    if (isCurrent()) setState({ phase: "streaming", messageKey: "computer.screen.active", source: track?.label });
  }

  return { ...state, video, start: startShare, stop: () => finishShare("idle", "computer.screen.idle") };
}
