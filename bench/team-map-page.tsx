import "@/ui/page.css";
import { createRoot, type Root } from "react-dom/client";
import { createAppStore } from "@/store/app-store";
import { fakeBot } from "@/store/fake-records";
import { AppStoreContext } from "@/store/hooks";
import { TeamMapScreen } from "@/team-map/team-map-screen";
import { waitForPaint } from "./fake-app";

declare global {
  /** Shows the map with this many bots in teams of ten. Replaces the previous map. */
  var showTeamMap: (botCount: number) => Promise<void>;
  /** Returns the number of map elements rendered again since the last call. */
  var countTileRenders: () => number;
}

const TEAM_SIZE = 10;

let root: Root | undefined;
let before = new Map<Element, unknown>();

globalThis.fetch = async (address) =>
  Response.json(String(address).endsWith("/environment") ? {} : { collaborations: [], queued: [], running: [] });

globalThis.showTeamMap = async (botCount) => {
  root?.unmount();
  const store = createAppStore();
  const bots = Array.from({ length: botCount }, (_, index) =>
    fakeBot(`bot-${index}`, {
      section: `Team ${Math.floor(index / TEAM_SIZE)}`,
      chiefOfStaff: index % TEAM_SIZE === 0,
    }),
  );
  store.dispatch({ type: "hydrate", bots, groups: [], sections: [], computerControl: {} });
  const container = document.getElementById("map") ?? document.body.appendChild(document.createElement("div"));
  container.id = "map";
  container.style.cssText = "display: flex; height: 100vh";
  root = createRoot(container);
  root.render(
    <AppStoreContext value={store}>
      <TeamMapScreen />
    </AppStoreContext>,
  );
  while (!document.querySelector("[data-arrange-team]:enabled")) await waitForPaint();
  await waitForPaint();
  countTileRenders();
};

globalThis.countTileRenders = () => {
  const elements = [...document.querySelectorAll("[data-canvas-world] *")];
  const rendered = elements.filter((element) => before.has(element) && before.get(element) !== propsOf(element));
  before = new Map(elements.map((element) => [element, propsOf(element)]));
  return rendered.length;
};

/** Returns the props of an element. React replaces this object whenever it renders the element again. */
function propsOf(element: Element): unknown {
  return Object.entries(element).find(([key]) => key.startsWith("__reactProps"))?.[1];
}
