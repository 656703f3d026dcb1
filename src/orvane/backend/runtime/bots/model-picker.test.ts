import { afterEach, expect, test, vi } from "vitest";
import { startFakePlatform } from "../fake-platform";
import { loadModelPicker } from "./model-picker";

vi.mock("@/lib/session/identity", () => ({ getToken: async () => "token" }));

afterEach(() => vi.unstubAllGlobals());

test("models are listed in the platform's order, with effort levels and prices where known", async () => {
  const models = {
    "zendrel/harbor": { name: "ZENDREL", provider: "zendrel cloud", cost: { output: 12 } },
    "cursor/default": { reasoning_options: [{ type: "budget_tokens" }], cost: { output: 5 } },
    "lab/deep": {
      name: "Deep",
      reasoning_options: [{ type: "effort", values: ["", "high", 3] }],
      cost: { output: -1 },
    },
  };
  startFakePlatform({ "GET /projects/b/model-picker": { models, defaultModel: "lab/deep" } });
  expect(await loadModelPicker("b")).toEqual({
    defaultModel: "lab/deep",
    options: [
      { id: "zendrel/harbor", label: "Orvane", provider: "Orvane cloud", outputPerM: 12 },
      {
        id: "cursor/default",
        label: "cursor/default",
        provider: "cursor",
        effort: ["low", "medium", "high"],
        outputPerM: 0,
      },
      { id: "lab/deep", label: "Deep", provider: "lab", effort: ["high"] },
    ],
  });
});
