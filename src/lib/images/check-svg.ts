import { useCallback } from "react";
import { useLoaded } from "@/lib/loading/use-loading";

/** Includes the start of a process, which takes seconds on a busy computer. */
const TIMEOUT_MS = 10_000;

/** Draws the image, because some content loads quickly but is slow to draw. An error means that it is damaged. */
const drawingPage = (url: string) => `<script>
  const image = new Image();
  image.src = ${JSON.stringify(url).replaceAll("<", "\\u003c")};
  image.decode().then(() => {
    const canvas = document.createElement("canvas").getContext("2d", { willReadFrequently: true });
    canvas.drawImage(image, 0, 0, 300, 150);
    canvas.getImageData(0, 0, 1, 1);
  }).catch(() => {}).finally(() => parent.postMessage({ isDrawn: true }, "*"));
</script>`;

/**
 * Rejects if an image from a bot is an SVG that takes too long to draw. A few hundred characters can name billions of
 * shapes, which would freeze the app each time it opens the thread. So the SVG is first drawn in a sandboxed frame:
 * browsers give it a process of its own, and end that with the frame.
 */
export async function checkSvg(url: string): Promise<void> {
  if (!/^data:image\/svg/i.test(url)) return;
  const frame = document.createElement("iframe");
  const load = crypto.randomUUID();
  const listening = new AbortController();
  try {
    await new Promise<void>((resolve, reject) => {
      const handleMessage = ({ source, data }: MessageEvent) => {
        if (!source || source !== frame.contentWindow) return;
        if (data?.htmlFrame === load) frame.contentWindow?.postMessage({ html: drawingPage(url) }, "*");
        if (data?.isDrawn) resolve();
      };
      window.addEventListener("message", handleMessage, listening);
      setTimeout(reject, TIMEOUT_MS, new Error("This image takes too long to draw"));
      frame.setAttribute("sandbox", "allow-scripts");
      frame.hidden = true;
      frame.src = `/html-frame.html?${load}`;
      document.body.append(frame);
    });
  } finally {
    listening.abort();
    frame.remove();
  }
}

/** Returns the URL of an image from a bot once `checkSvg` has accepted it, or one that shows as damaged. */
export function useCheckedImage(url: string): string | undefined {
  const check = useCallback(() => checkSvg(url).then(() => url), [url]);
  const loaded = useLoaded(check);
  return loaded.status === "failed" ? "data:," : loaded.value;
}
