import { expect, test } from "vitest";
import { fakeEngine } from "@/store/fake-records";
import { engineLists } from "./engine-lists";
import { quickPicks } from "./model-lists";
import { modelTraitsOf, priceTier } from "./model-traits";
import { selectionForPick } from "./pick-model";

const optionsOf = (...ids: string[]) => ids.map((id) => ({ id, label: id }));
const ENGINE = fakeEngine(["own"]);

test.each([
  { id: "OPENAI/GPT-5.5", smarts: 5, tier: 4 },
  { id: "somehost/gpt-5.5", outputPerM: -1, smarts: 5, tier: 4 },
  { id: "mistral-large-4", outputPerM: 2, smarts: 4, tier: 1 },
  { id: "Codex/gpt-5", outputPerM: 9, smarts: null, tier: 0 },
  { id: "unknown", outputPerM: 40.5, smarts: null, tier: 5 },
  { id: "unknown", smarts: null, tier: null },
])("$id at $outputPerM rates $smarts in tier $tier", ({ smarts, tier, ...option }) => {
  const traits = modelTraitsOf(option);
  expect([traits.smarts, traits.outputPerM === null ? null : priceTier(traits.outputPerM)]).toEqual([smarts, tier]);
});

test.each([
  { ownSession: true, signedIn: true, offered: ["zendrel/cursor/auto", "claude-subscription/x"], note: false },
  { ownSession: true, signedIn: null, offered: ["zendrel/cursor/auto"], note: true },
  { ownSession: false, signedIn: true, offered: ["own"], note: false },
])("own session $ownSession, signed in $signedIn offers $offered", ({ offered, note, ...claude }) => {
  const options = optionsOf("zendrel/cursor/auto", "claude-subscription/x");
  const lists = engineLists([ENGINE], { models: { default: null, options }, claude: { connected: true, ...claude } });
  expect(lists.offered[0]?.models).toEqual({ default: "own", options: optionsOf(...offered) });
  expect(lists.all[0]?.models.options).toEqual(options);
  expect(lists.needsClaudeSignIn).toBe(note);
});

test.each([
  { current: "g", defaultId: "f", picks: "gfabc" },
  { current: "f", defaultId: "f", picks: "fabcd" },
  { current: "retired", defaultId: "b", picks: "bacde" },
])("with $current current and $defaultId as default, $picks are suggested", ({ current, defaultId, picks }) => {
  expect(quickPicks(optionsOf(..."abcdefg"), defaultId, current)).toEqual(optionsOf(...picks));
});

test.each([
  { instanceId: "e", modelVariants: false, model: "b", kept: { effort: "low" } },
  { instanceId: "e", modelVariants: true, model: "a", kept: { variant: "deep" } },
  { instanceId: "e", modelVariants: true, model: "b", kept: {} },
  { instanceId: "other", modelVariants: false, model: "a", kept: {} },
])("picking $model on $instanceId keeps $kept", ({ instanceId, modelVariants, model, kept }) => {
  const current = { instanceId: "e", model: "a", effort: "low", variant: "deep" };
  const engine = { ...ENGINE, instanceId, capabilities: { modelVariants } };
  expect(selectionForPick(current, engine, model)).toEqual({ instanceId, model, ...kept });
});
