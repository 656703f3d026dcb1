import { phoneNav } from "@/lib/phone/phone-nav";
import { fakeBot, fakeTask } from "@/store/fake-records";
import { type FakeApp, startFakeApp, waitForTasks } from "./fake-app";

declare global {
  /** Shows the phone's thread list with this many threads. Replaces the previous list. */
  var showThreads: (count: number) => Promise<void>;
  /** Returns the number of row elements rendered again since the last call. Ignores the third row, which is dragged. */
  var countRowRenders: () => number;
}

let app: FakeApp | undefined;
let before = new Map<Element, unknown>();

globalThis.showThreads = async (count) => {
  app?.unmount();
  const tasks = Array.from({ length: count }, (_, index) => fakeTask(`t${index}`, { title: `Weekly report ${index}` }));
  app = await startFakeApp([fakeBot("b", { threadId: "t0", tasks })]);
  phoneNav.openThreads();
  while (rows().length < count) await waitForTasks();
  // Wait until the screen has slid in, because a touch would otherwise miss the row.
  const screen = document.querySelector("[data-phone-screen=current]");
  await Promise.all(screen?.getAnimations().map(({ finished }) => finished) ?? []);
  countRowRenders();
};

globalThis.countRowRenders = () => {
  const elements = rows().flatMap((row, index) => (index === 2 ? [] : [...row.querySelectorAll("*")]));
  const rendered = elements.filter((element) => before.has(element) && before.get(element) !== propsOf(element));
  before = new Map(elements.map((element) => [element, propsOf(element)]));
  return rendered.length;
};

const rows = () => [...document.querySelectorAll("[data-phone-screen=current] li")];

/** Returns the props of an element. React replaces this object whenever it renders the element again. */
function propsOf(element: Element): unknown {
  return Object.entries(element).find(([key]) => key.startsWith("__reactProps"))?.[1];
}
