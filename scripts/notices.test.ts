import { expect, test } from "vitest";
import { shippedPackages } from "./notices.mjs";

test("only packages that the app needs at run time count as shipped, in the version that each of them gets", () => {
  const packages = {
    "": { dependencies: { vite: "8", chart: "1", color: "2" }, optionalDependencies: { tray: "1" } },
    "node_modules/vite": { dependencies: { bundler: "1", color: "2" } },
    "node_modules/bundler": {},
    "node_modules/chart": { dependencies: { "@types/chart": "1", color: "1", shape: "1" } },
    "node_modules/chart/node_modules/color": {},
    "node_modules/@types/chart": {},
    "node_modules/shape": { dependencies: { chart: "1" } },
    "node_modules/color": {},
    "node_modules/tray": {},
    "node_modules/test-runner": {},
  };
  expect(shippedPackages(packages).sort()).toEqual([
    "node_modules/chart",
    "node_modules/chart/node_modules/color",
    "node_modules/color",
    "node_modules/shape",
    "node_modules/tray",
  ]);
});
