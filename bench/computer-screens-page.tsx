import { createRoot } from "react-dom/client";
import { LiveBrowserFrame } from "@/computer/live-browser/live-browser-frame";
import { LiveBrowserSession } from "@/computer/live-browser/live-browser-session";
import { onPageLayoutChange } from "@/computer/local-vm-workspace/native-view-cover";
import { useObservable } from "@/lib/observable/observable";
import { waitForPaint } from "./fake-app";

declare global {
  /** Sends frames to a live browser view, each after the previous one was acknowledged. */
  var streamFrames: (count: number) => Promise<void>;
  /** Makes this many changes to the page's layout. Returns how often the listener for such changes was called. */
  var countLayoutEvents: (changes: number) => Promise<number>;
}

/** The fake event stream of the session below. */
class FakeEventSource extends EventTarget {
  close(): void {}
}

const source = new FakeEventSource();
let acknowledge = () => {};
globalThis.EventSource = function EventSource() {
  return source;
} as unknown as typeof EventSource;
globalThis.fetch = async () => {
  acknowledge();
  return new Response("{}");
};

const emit = (name: string, data: object) =>
  source.dispatchEvent(new MessageEvent(name, { data: JSON.stringify(data) }));
const session = new LiveBrowserSession("bot");
emit("ready", { viewerId: "viewer" });

function View() {
  const { frame, viewport } = useObservable(session.state);
  if (!frame) return null;
  return (
    <LiveBrowserFrame
      frame={frame}
      viewport={viewport}
      driving={false}
      input={() => {}}
      acknowledge={(shown) => session.acknowledgeFrame(shown)}
      onDecodeError={() => {}}
      onReturnToToolbar={() => {}}
    />
  );
}

const root = document.body.appendChild(document.createElement("div"));
createRoot(root).render(<View />);
const canvas = Object.assign(document.createElement("canvas"), { width: 320, height: 180 });
const context = canvas.getContext("2d");
let sequence = 0;

globalThis.streamFrames = async (count) => {
  for (let nth = 0; nth < count; nth++) {
    sequence++;
    if (context) context.fillStyle = `hsl(${(sequence * 7) % 360} 80% 50%)`;
    context?.fillRect((sequence * 97) % 320, (sequence * 53) % 180, 40, 40);
    const [, data] = canvas.toDataURL("image/jpeg").split(",");
    const shown = new Promise<void>((resolve) => {
      acknowledge = resolve;
    });
    emit("frame", { data, format: "jpeg", seq: sequence });
    await shown;
  }
};

globalThis.countLayoutEvents = async (changes) => {
  document.body.style.height = "600px"; // As in the app, the page's content does not resize the body.
  await waitForPaint();
  let count = 0;
  const stop = onPageLayoutChange(() => {
    count++;
  });
  for (let frame = 0; frame < 3; frame++) await waitForPaint(); // The listener is first called for the initial sizes.
  count = 0;
  for (let nth = 0; nth < changes; nth++) {
    const element = root.appendChild(document.createElement("p"));
    element.className = `change-${nth}`;
    document.dispatchEvent(new Event("scroll"));
  }
  for (let frame = 0; frame < 5; frame++) await waitForPaint();
  stop();
  return count;
};
