import { phoneNav } from "@/lib/phone/phone-nav";
import { fakeBot, fakeTask } from "@/store/fake-records";
import { type FakeApp, settled, startFakeApp } from "./fake-app";

declare global {
  /** Shows the phone's list of this many threads, in place of the last one. */
  var showThreads: (count: number) => Promise<void>;
  /** Counts re-rendered row elements since the last call, except in the third row, which is the dragged one. */
  var countRowRenders: () => number;
}

let app: FakeApp | undefined;
let before = new Map<Element, unknown>();

globalThis.showThreads = async (count) => {
  app?.unmount();
  const tasks = Array.from({ length: count }, (_, index) => fakeTask(`t${index}`, { title: `Weekly report ${index}` }));
  app = await startFakeApp([fakeBot("b", { threadId: "t0", tasks })]);
  phoneNav.openThreads();
  while (rows().length < count || !document.querySelector("[data-phone-screen=current] li")) await settled();
  countRowRenders();
};

globalThis.countRowRenders = () => {
  const elements = rows().flatMap((row, index) => (index === 2 ? [] : [...row.querySelectorAll("*")]));
  const rendered = elements.filter((element) => before.has(element) && before.get(element) !== propsOf(element));
  before = new Map(elements.map((element) => [element, propsOf(element)]));
  return rendered.length;
};

const rows = () => [...document.querySelectorAll("[data-phone-screen=current] li")];

/** React replaces the props object on an element whenever it renders that element again. */
function propsOf(element: Element): unknown {
  return Object.entries(element).find(([key]) => key.startsWith("__reactProps"))?.[1];
}
