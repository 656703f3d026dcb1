import type { DesignStyle } from "@shared/design/types";
import { expect, test } from "vitest";
import { setStyleEntries } from "../style-patch";
import {
  applyConstraints,
  type Constraint,
  constraintOf,
  constraintOffsets,
  constraintPosition,
  resizeWithConstraints,
} from "./constraints";

const PARENT = { width: 400, height: 200 };
const CENTERED = { translate: "-50%", "margin-right": "-50%" };
const BOX = { x: 130, y: 20, width: 100, height: 50 };

test.each<{ from: DesignStyle; to: Constraint; style: DesignStyle }>([
  { from: { left: "10px", right: "30px" }, to: "start", style: { left: "130px", width: "100px" } },
  { from: { left: "0", width: "9px" }, to: "end", style: { right: "170px", width: "100px" } },
  { from: { left: "0", width: "9px" }, to: "both", style: { left: "130px", right: "170px" } },
  { from: { left: "0", width: "9px" }, to: "center", style: { left: "calc(50% - 70px)", width: "100px" } },
  { from: { left: "0" }, to: "center", style: { left: "calc(50% - 20px)", ...CENTERED } },
  { from: { left: "calc(50% + 1px)", ...CENTERED }, to: "scale", style: { left: "32.5%", width: "25%" } },
])("changing $from to $to keeps the layer in place", ({ from, to, style }) => {
  const changed = setStyleEntries(from, constraintOffsets(from, "x", to, BOX.x, BOX.width, PARENT.width));
  expect(changed).toEqual(style);
  expect(constraintOf(changed, "x")).toBe(to);
  expect(constraintPosition(changed, "x", BOX.width, PARENT.width)).toBe(BOX.x);
});

test("a text keeps at least the width of its words when it scales with its frame", () => {
  expect(constraintOffsets({}, "x", "scale", 40, 167.875, 800)).toMatchObject({ width: "20.99%" }); // 20.984375%
});

test("a layer that is centred on a point stays there with another constraint", () => {
  const pin = { left: "180px", translate: "-50%" };
  const position = constraintPosition(pin, "x", BOX.width, PARENT.width);
  const pinned = constraintOffsets(pin, "x", "end", position, BOX.width, PARENT.width);
  expect(setStyleEntries(pin, pinned)).toEqual({ right: "170px" });
});

test("a move keeps both constraints and the size; a resize writes the size of the resized axis only", () => {
  const style = { left: "calc(50% + 0px)", translate: "-50%", bottom: "0px" };
  expect(setStyleEntries(style, applyConstraints(style, BOX, PARENT, true))).toEqual({
    left: "calc(50% - 20px)",
    translate: "-50%",
    bottom: "130px",
  });
  const resized = resizeWithConstraints(style, BOX, PARENT, { width: true, height: false });
  expect(setStyleEntries(style, resized)).toEqual({ left: "calc(50% - 70px)", width: "100px", bottom: "130px" });
});

test("a picture that is pinned on both sides follows the size of its parent", () => {
  const pinned = setStyleEntries(
    { left: "10px", width: "100px" },
    constraintOffsets({ left: "10px", width: "100px" }, "x", "both", 10, 100, PARENT.width, false, true),
  );
  expect(pinned).toEqual({ left: "10px", right: "290px", width: "calc(100% - 300px)" });
  expect(constraintOf(pinned, "x")).toBe("both");
  const resized = resizeWithConstraints(pinned, { ...BOX, width: 300 }, PARENT, { width: true, height: false });
  expect(setStyleEntries(pinned, resized)).toMatchObject({
    left: "130px",
    right: "-30px",
    width: "calc(100% - 100px)",
  });
});

test("a layer that is placed with `inset` is pinned, and moves without changing its size", () => {
  const bar = { position: "absolute", inset: "auto 0 0", height: "50px" };
  expect([constraintOf(bar, "x"), constraintOf(bar, "y")]).toEqual(["both", "end"]);
  expect(setStyleEntries(bar, applyConstraints(bar, BOX, PARENT, true))).toEqual({
    position: "absolute",
    left: "130px",
    right: "170px",
    bottom: "130px",
    height: "50px",
  });
});
