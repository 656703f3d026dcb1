// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { type Arrangement, useArrangement } from "./use-arrangement";

vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
vi.stubGlobal("fetch", async () => Response.json({ environmentId: "here" }));

const SECTIONS = ["Studio", "Research"].map((name) => ({ key: name, name, chiefs: [], members: [] }));
const KEY = "vym-team-canvas:here";

let arrangement: Arrangement;

function TeamMap() {
  arrangement = useArrangement(SECTIONS);
  return null;
}

test("a change keeps what another window has arranged since the map opened", async () => {
  const root = createRoot(document.createElement("div"));
  await act(async () => root.render(<TeamMap />));
  await act(() => vi.waitFor(() => expect(arrangement.isReady).toBe(true)));
  await act(async () => {
    for (const [key, value] of [
      [KEY, { Studio: { x: 10, y: 20 } }],
      [`${KEY}:bot-order`, { Studio: ["b", "a"] }],
    ] as const) {
      localStorage.setItem(key, JSON.stringify(value));
      window.dispatchEvent(new StorageEvent("storage", { key }));
    }
  });
  await act(async () => {
    arrangement.setPositions(new Map(arrangement.positions).set("Research", { x: 30, y: 40 }));
    arrangement.setBotOrder(new Map(arrangement.botOrder).set("Research", ["c"]));
  });
  const stored = (key: string) => JSON.parse(localStorage.getItem(key) ?? "");
  expect(stored(KEY)).toEqual({ Studio: { x: 10, y: 20 }, Research: { x: 30, y: 40 } });
  expect(stored(`${KEY}:bot-order`)).toEqual({ Studio: ["b", "a"], Research: ["c"] });
});
