import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { dispatchLocalRoute } from "../router/router";
import { startFakePlatform } from "../runtime/fake-platform";
import { registerEffortRoutes } from "./effort";

vi.mock("@/lib/session/identity", () => ({ getToken: async () => "token" }));
vi.mock("../runtime/bots/load-bots", () => ({ loadBot: async () => ({ project: { project_id: "b", name: "Bo" } }) }));

registerEffortRoutes();
beforeEach(() => {
  vi.spyOn(console, "warn").mockReturnValue();
  vi.spyOn(console, "info").mockReturnValue();
});
afterEach(() => vi.unstubAllGlobals());

const POLICY = "/projects/b/gateway/routing-policy";
const kept = { region: "eu", modelGenerationConfig: { x: { reasoningEffort: "low" }, y: { temperature: 1 } } };

test.each([
  {
    change: { model: "zendrel/y", effort: "high" },
    asked: { x: { reasoningEffort: "low" }, y: { temperature: 1, reasoningEffort: "high" } },
    answer: { efforts: { x: "low", y: "high" }, canWrite: true },
  },
  { change: { model: "x", effort: "" }, asked: { y: { temperature: 1 } }, answer: { efforts: {}, canWrite: true } },
  {
    change: { model: "x", effort: "odd" },
    asked: { y: { temperature: 1 }, x: { reasoningEffort: "odd" } },
    returned: {},
    answer: {
      error: 'Orvane didn\'t keep "odd" for this model. The live API may not support effort settings for it yet.',
    },
  },
  { change: { effort: "high" }, answer: { error: "Which model's effort?" } },
])("$change responds with $answer", async ({ change, asked, returned, answer }) => {
  const platform = startFakePlatform({
    [`GET ${POLICY}`]: { project: kept, capabilities: { write: true } },
    [`PUT ${POLICY}`]: (project: object) => ({ project: returned ?? project }),
  });
  const request = new Request("http://localhost/api/bots/b/effort", { method: "PUT", body: JSON.stringify(change) });
  expect(await (await dispatchLocalRoute(request))?.json()).toEqual(answer);
  const policy = JSON.stringify({ ...kept, modelGenerationConfig: asked });
  expect(platform.requests.filter((made) => made.startsWith("PUT"))).toEqual(asked ? [`PUT ${POLICY} ${policy}`] : []);
});
