import { afterEach, expect, test, vi } from "vitest";
import { startFakePlatform } from "../fake-platform";
import { resolveExecutionTarget } from "./execution-target";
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

const computer = { target: "computer", workingDirectory: "/home/ann", additionalFolders: ["/tmp", ""] };
const place = { deviceId: "d", deviceName: "Desk" };

test.each([
  { requested: undefined, status: undefined, result: { target: "cloud" } },
  { requested: computer, status: undefined, result: "Working on a computer needs Orvane Zoravar" },
  { requested: computer, status: { paired: false }, result: "Connect this computer first" },
  { requested: computer, status: place, folder: {}, result: "/home/ann does not exist on this computer" },
  {
    requested: computer,
    status: place,
    folder: { exists: true },
    result: "Choose /home/ann in the folder picker first",
  },
  {
    requested: computer,
    status: place,
    folder: { exists: true, approved: true },
    result: { ...place, ...computer, additionalFolders: ["/tmp"] },
  },
  {
    requested: { target: "computer", workingDirectory: "", additionalFolders: "/tmp" },
    status: place,
    result: { ...place, target: "computer" },
  },
])("$requested with $status and $folder gives $result", async ({ requested, status, folder, result }) => {
  const localComputer = { status: async () => ({ paired: true, ...status }), checkFolder: async () => folder };
  vi.stubGlobal("vyr", status && { localComputer });
  const resolved = await resolveExecutionTarget(requested).catch(({ message }) => message);
  expect(resolved).toEqual(result);
});
