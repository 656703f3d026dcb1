import { booleanPaths, type Shape } from "../src/design/model/vector/boolean/boolean-paths";
import { type Benchmark, median } from "./benchmark";

const EDGES_PER_SHAPE = 100;
const RUNS = 7;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "a union of shapes with 20,000 edges against one with 2,000",
    limit: 20,
    measure: async () => timeUnion(20_000) / timeUnion(2_000),
  },
];

/** Returns the median processor time for the union of circles in a grid, in which neighbours overlap. */
function timeUnion(edgeCount: number): number {
  const count = edgeCount / EDGES_PER_SHAPE;
  const columns = Math.ceil(Math.sqrt(count));
  const shapes = Array.from({ length: count }, (_, index) => circle(index % columns, Math.floor(index / columns)));
  const times = Array.from({ length: RUNS }, () => {
    const before = process.cpuUsage();
    if (booleanPaths(shapes, "union").length < 2) throw new Error("The union has no holes between the circles");
    return process.cpuUsage(before).user;
  });
  return median(times);
}

function circle(column: number, row: number): Shape {
  const ring = Array.from({ length: EDGES_PER_SHAPE }, (_, index) => {
    const angle = (2 * Math.PI * index) / EDGES_PER_SHAPE;
    return { x: column * 100 + 60 * Math.cos(angle), y: row * 100 + 60 * Math.sin(angle) };
  });
  return [{ fillRule: "nonzero", rings: [ring] }];
}
