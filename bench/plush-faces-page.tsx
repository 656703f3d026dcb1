import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { PlushMascot } from "@/mascot/plush/plush-mascot";
import type { MascotState } from "@/mascot/states";

declare global {
  /** Returns the script time of 10 seconds of animation for 40 mascots in this state. */
  var timePlushFrames: (state: MascotState) => Promise<number>;
  /** Returns the number of drawn frames of a visible mascot and of one far below the viewport. */
  var countPlushFrames: () => Promise<{ readonly near: number; readonly far: number }>;
  /** Returns how many shapes are shaded for this number of mascots of one colour. */
  var countPlushBakes: (color: string, count: number) => Promise<number>;
}

const FACES = 40;
const FRAMES = 600;
const WATCHED_MS = 2000;

globalThis.timePlushFrames = async (state) => {
  const original = globalThis.requestAnimationFrame;
  let waiting: FrameRequestCallback[] = [];
  globalThis.requestAnimationFrame = (callback) => waiting.push(callback);
  const { remove } = showMascots(FACES, state);
  // Simulates user activity: while the user is away, idle mascots are not animated.
  window.dispatchEvent(new Event("focus"));
  const startedAt = performance.now();
  let time = 0;
  // The first half of the frames is a warm-up, in which bodies are pre-rendered and expressions settle.
  for (let frame = 0; frame < 2 * FRAMES; frame++) {
    const due = waiting;
    waiting = [];
    const frameStartedAt = performance.now();
    for (const callback of due) callback(startedAt + (frame * 1000) / 60);
    if (frame >= FRAMES) time += performance.now() - frameStartedAt;
  }
  remove();
  globalThis.requestAnimationFrame = original;
  return time;
};

globalThis.countPlushFrames = async () => {
  const { container, remove } = showMascots(2, "working");
  const [near, far] = container.querySelectorAll("canvas");
  if (far) Object.assign(far.style, { position: "absolute", top: "5000px" });
  await sleep(WATCHED_MS);
  const drawn = new Map<HTMLCanvasElement, number>();
  const stopSpying = spyOn("clearRect", ({ canvas }) => drawn.set(canvas, (drawn.get(canvas) ?? 0) + 1));
  await sleep(WATCHED_MS);
  stopSpying();
  remove();
  return { near: (near && drawn.get(near)) ?? 0, far: (far && drawn.get(far)) ?? 0 };
};

globalThis.countPlushBakes = async (color, count) => {
  let shaded = 0;
  const stopSpying = spyOn("putImageData", () => shaded++);
  const { remove } = showMascots(count, "idle", color);
  await sleep(WATCHED_MS);
  stopSpying();
  remove();
  return shaded;
};

function showMascots(count: number, state: MascotState, color = "green") {
  const container = document.body.appendChild(document.createElement("div"));
  const root = createRoot(container);
  const seeds = Array.from({ length: count }, (_, index) => `bot ${index}`);
  const mascots = seeds.map((seed) => (
    <PlushMascot
      key={seed}
      color={color}
      bodyId="circle"
      state={state}
      prop="none"
      size={44}
      seed={seed}
      trackPointer
      animated
      calm={false}
    />
  ));
  flushSync(() => root.render(mascots));
  return {
    container,
    remove() {
      root.unmount();
      container.remove();
    },
  };
}

/** Calls the listener whenever a drawing method is called. Returns the function that restores the method. */
function spyOn(
  method: "clearRect" | "putImageData",
  listener: (context: CanvasRenderingContext2D) => void,
): () => void {
  const { prototype } = CanvasRenderingContext2D;
  const original = prototype[method];
  Object.assign(prototype, {
    [method](this: CanvasRenderingContext2D, ...values: unknown[]) {
      listener(this);
      return Reflect.apply(original, this, values);
    },
  });
  return () => void Object.assign(prototype, { [method]: original });
}

function sleep(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
