import { expect, test, vi } from "vitest";
import { dispatchLocalRoute } from "../router/router";
import { registerUsageRoutes } from "./usage";

const models = [
  { provider: "north", model: "a", request_count: 2, cost: 1 },
  { provider: "south", model: "b", request_count: 1, cost: 5 },
  { provider: "north", model: "c", request_count: 3, cost: 2 },
];
vi.mock("../platform/cloud-api", () => ({
  cloudApi: { get: async () => ({ models, series: [], totals: { request_count: 6, total_cost: 8 } }) },
}));

test("usage by engine has one row for each engine", async () => {
  registerUsageRoutes();
  const response = await dispatchLocalRoute(new Request("http://localhost/api/usage?groupBy=engine"));
  const groups = [
    { label: "south", turns: 1, costUsd: 5 },
    { label: "north", turns: 5, costUsd: 3 },
  ];
  expect(await response?.json()).toMatchObject({ groups });
});
