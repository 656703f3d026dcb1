import type { ProviderEntry } from "@shared/code/daemon-protocol";
import { expect, test } from "vitest";
import { enginesFromSnapshot, enginesWhenLoaded } from "./engine-list";
import { modeAfterTurn, pickDesignMode } from "./modes";

const model = { id: "m", label: "", description: "", isSelectable: true, isDefault: true, thinkingOptions: [] };

function providerEntry(provider: string, fields: Partial<ProviderEntry> = {}): ProviderEntry {
  const defaults = { label: "", description: "", enabled: true, status: "ready", models: [model] } as const;
  return { provider, ...defaults, modes: [], defaultModeId: "", ...fields };
}

test("lists usable engines, the product's own first", () => {
  const engines = enginesFromSnapshot([
    providerEntry("other"),
    providerEntry("off", { enabled: false }),
    providerEntry("broken", { status: "error" }),
    providerEntry("empty", { models: [{ ...model, isSelectable: false }] }),
    providerEntry("orvane-local"),
    providerEntry("orvane-codex"),
    providerEntry("orvane-claude"),
  ]);
  expect(engines.map(({ id }) => id)).toEqual(["orvane-codex", "orvane-claude", "orvane-local", "other"]);
  expect(engines[0]).toMatchObject({ label: "orvane-codex", models: [{ id: "m", label: "m", defaultThinking: null }] });
});

test("waits for engines that are still loading, but not for ever", async () => {
  const loading = providerEntry("a", { status: "loading", models: [] });
  let reads = 0;
  const load = async () => [++reads < 3 ? loading : providerEntry("a")];
  expect(await enginesWhenLoaded(load, { intervalMs: 1 })).toHaveLength(1);
  expect(await enginesWhenLoaded(async () => [loading], { timeoutMs: 20, intervalMs: 1 })).toEqual([]);
});

test.each([
  { modes: ["plan", "build", "yolo"], edit: "build", auto: "yolo", after: "build" },
  { modes: ["read", "full-access"], fallback: "full-access", edit: "read", auto: "full-access", after: "read" },
  { modes: ["ask", "write"], fallback: "ask", edit: "write", auto: "write", after: undefined },
  { modes: [], edit: undefined, auto: undefined, after: undefined },
])("with the modes $modes, a turn runs in $edit, or in $auto with Auto", ({ modes, fallback = "", ...expected }) => {
  const engine = { modes: modes.map((id) => ({ id, label: id })), defaultModeId: fallback };
  expect({
    edit: pickDesignMode(engine, false),
    auto: pickDesignMode(engine, true),
    after: modeAfterTurn(engine, true),
  }).toEqual(expected);
  expect(modeAfterTurn(engine, false)).toBeUndefined();
});
