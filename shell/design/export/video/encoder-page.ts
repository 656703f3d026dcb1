/** The functions that the encoder page offers to the shell. */
interface EncoderGlobals {
  /** Takes a JPEG in base64 as the current picture. */
  orvaneFrame(jpeg: string): Promise<void>;
  orvaneStart(): void;
  /** Resolves to the video in base64. */
  orvaneStop(): Promise<string>;
}

interface EncoderSettings {
  readonly width: number;
  readonly height: number;
  readonly framesPerSecond: number;
}

/** A page that records the pictures it is given, at a steady rate. */
export function encoderPage(settings: EncoderSettings): string {
  return `<!doctype html>\n<script>(${runEncoder})(${JSON.stringify(settings)})</script>`;
}

/** Serialised into the page, so it must not reference anything else in this module. */
function runEncoder({ width, height, framesPerSecond }: EncoderSettings): void {
  const canvas = document.createElement("canvas");
  Object.assign(canvas, { width, height });
  const context = canvas.getContext("2d");
  const stream = canvas.captureStream(0);
  const [track] = stream.getVideoTracks();
  const types = ["video/webm;codecs=vp9", "video/webm;codecs=vp8", "video/webm"];
  const recorder = new MediaRecorder(stream, {
    mimeType: types.find((type) => MediaRecorder.isTypeSupported(type)) ?? "video/webm",
    videoBitsPerSecond: 8_000_000,
    // Players can only seek to key frames.
    videoKeyFrameIntervalDuration: 1000,
  } as MediaRecorderOptions);
  const parts: Blob[] = [];
  recorder.ondataavailable = ({ data }) => parts.push(data);
  let picture: ImageBitmap | undefined;
  let timer: ReturnType<typeof setInterval> | undefined;

  const draw = () => {
    if (picture) context?.drawImage(picture, 0, 0, width, height);
    if (track && "requestFrame" in track) (track as CanvasCaptureMediaStreamTrack).requestFrame();
  };
  const globals: EncoderGlobals = {
    async orvaneFrame(jpeg) {
      const response = await fetch(`data:image/jpeg;base64,${jpeg}`);
      const next = await createImageBitmap(await response.blob());
      picture?.close();
      picture = next;
    },
    orvaneStart() {
      recorder.start(1000);
      draw();
      timer = setInterval(draw, 1000 / framesPerSecond);
    },
    async orvaneStop() {
      clearInterval(timer);
      const stopped = new Promise((resolve) => recorder.addEventListener("stop", resolve, { once: true }));
      recorder.stop();
      await stopped;
      const reader = new FileReader();
      const read = new Promise((resolve) => reader.addEventListener("load", resolve, { once: true }));
      reader.readAsDataURL(new Blob(parts, { type: "video/webm" }));
      await read;
      return String(reader.result).split(",")[1] ?? "";
    },
  };
  Object.assign(globalThis, globals);
}
