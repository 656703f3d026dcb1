import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { Mascot } from "@/mascot/mascot";
import { CoachMark } from "@/tour/coach-mark";

/** Renders of the coach mark, and DOM changes of the faces, during one measurement. */
export interface UpdateCounts {
  readonly coachMark: number;
  readonly faces: number;
}

declare global {
  /** Shows a coach mark over moving faces and, after the initial animations, counts the updates. */
  var countCoachMarkUpdates: () => Promise<UpdateCounts>;
}

const FACES = Array.from({ length: 20 }, (_, index) => `face ${index}`);
const SETTLED_MS = 2000;
const WATCHED_MS = 2000;

globalThis.countCoachMarkUpdates = async () => {
  const container = document.body.appendChild(document.createElement("div"));
  const root = createRoot(container);
  let renders = 0;
  const button = {
    onClick: () => {},
    // Counts the renders of the coach mark, because each of them reads the label.
    get label() {
      renders++;
      return "Next";
    },
  };
  flushSync(() =>
    root.render(
      <>
        <button type="button" data-tour="computer">
          Computer
        </button>
        {FACES.map((face) => (
          <Mascot key={face} color="green" state="working" />
        ))}
        <CoachMark
          anchor="computer"
          placement="below"
          mascot="curious"
          content="Opens the computer"
          primary={button}
          onDone={() => {}}
        />
      </>,
    ),
  );
  await sleep(SETTLED_MS);
  if (renders === 0) throw new Error("The coach mark is not shown");
  renders = 0;
  let faces = 0;
  const observer = new MutationObserver((changes) => (faces += changes.length));
  observer.observe(container, { subtree: true, attributes: true });
  await sleep(WATCHED_MS);
  observer.disconnect();
  root.unmount();
  container.remove();
  return { coachMark: renders, faces };
};

function sleep(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
