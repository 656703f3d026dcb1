import { expect, test, vi } from "vitest";
import { dispatchLocalRoute } from "../router/router";
import { createBotRecord } from "../runtime/bots/bot-record";
import { setBots } from "../runtime/bots/registry";
import { registerUsageRoutes } from "./usage";

const models = [
  { provider: "north", model: "a", request_count: 2, cost: 1 },
  { provider: "south", model: "b", request_count: 1, cost: 5 },
  { provider: "north", model: "c", request_count: 3, cost: 2 },
];
const series = [{ day: "2026-03-01", total_cost: 8 }];
const projects = ["renamed", "deleted"].map((id) => ({ project_id: id, project_name: "Ada", total_cost: 4 }));
vi.mock("../platform/cloud-api", () => ({
  cloudApi: { get: async () => ({ models, series, projects, totals: { request_count: 6, total_cost: 8 } }) },
}));
registerUsageRoutes();
setBots([createBotRecord({ project_id: "renamed", name: "Bea" })]);

test.each([
  {
    groupBy: "engine",
    groups: [
      { label: "south", turns: 1, costUsd: 5 },
      { label: "north", turns: 5, costUsd: 3 },
    ],
  },
  // The platform's record may have the name that a bot had when it worked.
  { groupBy: "bot", groups: [{ label: "Bea" }, { label: "Ada" }] },
  // A platform may leave out the number of requests per day.
  { groupBy: "day", groups: [{ label: "2026-03-01", turns: null, costUsd: 8 }] },
])("usage by $groupBy", async ({ groupBy, groups }) => {
  const response = await dispatchLocalRoute(new Request(`http://localhost/api/usage?groupBy=${groupBy}`));
  expect(await response?.json()).toMatchObject({ groups });
});
