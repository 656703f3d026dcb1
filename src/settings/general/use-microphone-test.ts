import { useEffect, useState } from "react";
import { openMicrophone, stopTracks, watchMicLevel } from "@/lib/voice/microphones";

const TEST_DURATION_MS = 15_000;

export interface MicrophoneTest {
  readonly status: "idle" | "running" | "failed";
  /** The input level, from 0 to 1. */
  readonly level: number;
  start(): void;
  stop(): void;
}

/** Listens to a microphone for a limited time. A running test restarts when `deviceId` changes. */
export function useMicrophoneTest(deviceId: string): MicrophoneTest {
  const [status, setStatus] = useState<MicrophoneTest["status"]>("idle");
  const [level, setLevel] = useState(0);
  const isRunning = status === "running";

  useEffect(() => {
    if (!isRunning) return undefined;
    const test = new AbortController();
    const onEnd = (cleanUp: () => void) => test.signal.addEventListener("abort", cleanUp);
    async function startListening() {
      const stream = await openMicrophone(deviceId);
      if (test.signal.aborted) return stopTracks(stream);
      onEnd(() => stopTracks(stream));
      onEnd(watchMicLevel(stream, setLevel));
      const timer = setTimeout(setStatus, TEST_DURATION_MS, "idle");
      onEnd(() => clearTimeout(timer));
    }
    startListening().catch(() => test.signal.aborted || setStatus("failed"));
    return () => {
      test.abort();
      setLevel(0);
    };
  }, [isRunning, deviceId]);

  return { status, level, start: () => setStatus("running"), stop: () => setStatus("idle") };
}
