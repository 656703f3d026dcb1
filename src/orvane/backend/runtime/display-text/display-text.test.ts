import { expect, test } from "vitest";
import { visibleAgentName } from "./agent-names";
import { toDisplayBrand } from "./display-brand";
import { modelDisplayName } from "./model-names";

test.each([
  ["cursor/default", "Auto via Cursor"],
  ["zendrel/cursor/gpt-5", "Gpt 5 via Cursor"],
  ["zendrel/claude-subscription/opus", "Claude Opus (Subscription)"],
  ["zendrel/gemini-3.8-flash", "Gemini 3.8 Flash"],
  ["claude-sonnet-4.6-20260114", "Claude Sonnet 4.6"],
  ["", null],
])("the model %s is displayed as %s", (id, name) => {
  expect(modelDisplayName(id)).toBe(name);
});

test.each([
  [" build ", ""],
  ["Researcher", "Researcher"],
  [undefined, ""],
])("the agent %s is displayed as %j", (name, shown) => {
  expect(visibleAgentName(name)).toBe(shown);
});

test.each([
  ["Zendrel's notes. Ask Zendrel.", "Orvane's notes. Ask Orvane."],
  ["ZendrelBot, zendrel and Zendrel.com/path stay", "ZendrelBot, zendrel and Zendrel.com/path stay"],
  ["see .zendrel/memory and /workspace/zendrel.yaml", "see .orvane/memory and /workspace/orvane.yaml"],
  ["in `.zendrel/skills`, not `cat .zendrel/x && ls`", "in `.orvane/skills`, not `cat .zendrel/x && ls`"],
  ["```\nZendrel\n```Zendrel", "```\nZendrel\n```Orvane"],
  ["https://x.example/.zendrel/a Zendrel", "https://x.example/.zendrel/a Orvane"],
  ["**Zendrel** (Zendrel)", "**Orvane** (Orvane)"],
])("%j is displayed as %j", (written, shown) => {
  expect(toDisplayBrand(written)).toBe(shown);
});
