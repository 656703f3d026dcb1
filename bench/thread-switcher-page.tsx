import { flushSync } from "react-dom";
import { fakeBot, fakeTask } from "@/store/fake-records";
import { median } from "./benchmark";
import { startFakeApp, waitForTasks } from "./fake-app";

/** Times from the event to the end of the layout, in milliseconds. */
export interface SwitcherTimes {
  readonly open: number;
  readonly key: number;
}

declare global {
  var timeSwitcher: (threads: number) => Promise<SwitcherTimes>;
}

const RUNS = 15;
const QUERY = "report";

globalThis.timeSwitcher = async (count) => {
  const tasks = Array.from({ length: count }, (_, index) => fakeTask(`t${index}`, { title: `Weekly report ${index}` }));
  const app = await startFakeApp([fakeBot("b", { threadId: "t0", tasks })]);
  const button = [...app.container.querySelectorAll("button")].find(({ textContent }) =>
    /^All threads/.test(textContent),
  );
  if (!button) throw new Error("There is no thread switcher");
  const opens: number[] = [];
  const keys: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    opens.push(timeAction(() => button.click()));
    while (!document.querySelector("[data-thread-title]")) await waitForTasks();
    // Every thread matches, which is the most work for the long list.
    const typing = [...QUERY].map((letter) => timeAction(() => document.execCommand("insertText", false, letter)));
    if (!document.querySelector(`[aria-label="${count} matching threads"]`)) throw new Error("The search did not run");
    keys.push(typing.reduce((sum, time) => sum + time) / typing.length);
    button.click();
    await waitForTasks();
  }
  app.unmount();
  return { open: median(opens), key: median(keys) };
};

function timeAction(action: () => void): number {
  const startedAt = performance.now();
  flushSync(action);
  document.body.getBoundingClientRect(); // Forces a layout.
  return performance.now() - startedAt;
}
