import { showError } from "@/lib/notices/notices";
import type { Recording } from "./waveform";

export interface PlaybackListener {
  readonly onPosition: (seconds: number) => void;
  readonly onEnd: () => void;
}

/** How many seconds of audio are decoded in advance. */
const AHEAD_S = 2;

/** Plays audio from `start` seconds and returns a function that stops it. It cleans up by itself at the end. */
export function playRecording(
  { track, duration }: Recording,
  start: number,
  { onPosition, onEnd }: PlaybackListener,
): () => void {
  const context = new AudioContext();
  /** The context's time at which `start` is heard. */
  let startedAt: number | undefined;
  let frame = 0;
  const position = () => Math.min(duration, start + context.currentTime - (startedAt ?? context.currentTime));
  const reportPosition = () => {
    onPosition(position());
    frame = requestAnimationFrame(reportPosition);
  };
  const stopPlayback = () => {
    if (context.state === "closed") return;
    cancelAnimationFrame(frame);
    void context.close();
  };
  const play = async () => {
    const { AudioBufferSink } = await import("mediabunny");
    for await (const { buffer, timestamp } of new AudioBufferSink(track).buffers(start)) {
      startedAt ??= context.currentTime;
      const source = new AudioBufferSourceNode(context, { buffer });
      source.connect(context.destination);
      const at = startedAt + timestamp - start;
      source.start(Math.max(startedAt, at), Math.max(0, startedAt - at)); // the first buffer may begin before `start`
      await waitUntilPlayed(timestamp - AHEAD_S);
      if (context.state === "closed") return;
    }
    await waitUntilPlayed(duration);
    if (context.state === "closed") return;
    stopPlayback();
    onEnd();
  };
  const waitUntilPlayed = async (seconds: number) => {
    while (context.state !== "closed" && position() < seconds) await new Promise((next) => setTimeout(next, 50));
  };
  reportPosition();
  play().catch((error) => {
    stopPlayback();
    onEnd();
    showError(error, { title: "The recording stopped" });
  });
  return stopPlayback;
}
