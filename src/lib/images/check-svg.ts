import { useCallback } from "react";
import { useLoaded } from "@/lib/loading/use-loading";

/** The time limit for loading the sandboxed frame. On a busy computer, its process takes seconds to start. */
const START_TIMEOUT_MS = 10_000;
const DRAWING_TIMEOUT_MS = 5000;

/**
 * Renders each image that it receives, because some SVGs load quickly but take long to render. Errors are ignored: they
 * mean that the image is damaged, not that it is slow.
 */
const DRAWING_PAGE = `<script>
  const report = () => parent.postMessage("ready", "*");
  addEventListener("message", ({ data: url }) => {
    const image = new Image();
    image.src = url;
    image.decode().then(() => {
      const canvas = document.createElement("canvas").getContext("2d", { willReadFrequently: true });
      canvas.drawImage(image, 0, 0, 300, 150);
      canvas.getImageData(0, 0, 1, 1);
    }).catch(() => {}).finally(report);
  });
  report();
</script>`;

/**
 * The checks run one after another, because all sandboxed frames share one process. If an SVG blocks that process, only
 * its own check fails, and the next check gets a new process.
 */
let lastCheck: Promise<void> = Promise.resolve();
let waiting = 0;
let frame: HTMLIFrameElement | undefined;

/**
 * Rejects if an image from a bot is an SVG that takes too long to draw. A few hundred characters can name billions of
 * shapes, which would freeze the app each time it opens the thread. So the SVG is first drawn in a sandboxed frame:
 * browsers run that in another process than the app, and end it with the frame.
 */
export function checkSvg(url: string): Promise<void> {
  if (!/^data:image\/svg/i.test(url)) return Promise.resolve();
  waiting += 1;
  const check = lastCheck.then(() => draw(url));
  lastCheck = check.catch(removeFrame).then(() => {
    waiting -= 1;
    if (waiting === 0) removeFrame();
  });
  return check;
}

async function draw(url: string): Promise<void> {
  if (!frame) {
    frame = document.createElement("iframe");
    frame.setAttribute("sandbox", "allow-scripts");
    frame.hidden = true;
    frame.src = "/html-frame.html";
    document.body.append(frame);
    await nextMessage(frame, START_TIMEOUT_MS);
    frame.contentWindow?.postMessage({ html: DRAWING_PAGE }, "*");
    await nextMessage(frame, START_TIMEOUT_MS);
  }
  frame.contentWindow?.postMessage(url, "*");
  await nextMessage(frame, DRAWING_TIMEOUT_MS);
}

function removeFrame(): void {
  frame?.remove();
  frame = undefined;
}

function nextMessage({ contentWindow }: HTMLIFrameElement, timeoutMs: number): Promise<void> {
  return new Promise((resolve, reject) => {
    const handleMessage = ({ source }: MessageEvent) => {
      if (source !== contentWindow) return;
      window.removeEventListener("message", handleMessage);
      resolve();
    };
    window.addEventListener("message", handleMessage);
    setTimeout(() => {
      window.removeEventListener("message", handleMessage);
      reject(new Error("This image takes too long to draw"));
    }, timeoutMs);
  });
}

/**
 * Returns the URL of an image from a bot once `checkSvg` has accepted it. For a rejected image, returns a URL that
 * shows as damaged.
 */
export function useCheckedImage(url: string): string | undefined {
  const check = useCallback(() => checkSvg(url).then(() => url), [url]);
  const loaded = useLoaded(check);
  return loaded.status === "failed" ? "data:," : loaded.value;
}
