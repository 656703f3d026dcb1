export interface PlaybackListener {
  readonly onPosition: (seconds: number) => void;
  readonly onEnd: () => void;
}

/** Plays audio from `start` seconds and returns a function that stops it. It cleans up by itself at the end. */
export function playRecording(buffer: AudioBuffer, start: number, { onPosition, onEnd }: PlaybackListener): () => void {
  const context = new AudioContext();
  const source = context.createBufferSource();
  source.buffer = buffer;
  source.connect(context.destination);
  let frame = 0;
  const follow = () => {
    onPosition(Math.min(buffer.duration, start + context.currentTime));
    frame = requestAnimationFrame(follow);
  };
  const stop = () => {
    if (!source.onended) return;
    source.onended = null;
    cancelAnimationFrame(frame);
    void context.close();
  };
  source.onended = () => {
    stop();
    onEnd();
  };
  source.start(0, start);
  follow();
  return stop;
}
