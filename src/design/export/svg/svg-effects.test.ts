import { Resvg } from "@resvg/resvg-js";
import { expect, test } from "vitest";
import { borderBoxOf } from "./rounded-box";
import { SvgDefinitions } from "./svg-definitions";
import { bordersSvg } from "./svg-effects";

test("a rounded border with a wider side follows the corners, and each side keeps its colour", () => {
  const look: Record<string, string> = {};
  for (const side of ["top", "right", "bottom", "left"]) {
    look[`border-${side}-style`] = "solid";
    look[`border-${side}-width`] = side === "left" ? "10px" : "2px";
    look[`border-${side}-color`] = side === "left" ? "#ff0000" : "#0000ff";
  }
  for (const corner of ["top-left", "top-right", "bottom-right", "bottom-left"])
    look[`border-${corner}-radius`] = "20px";
  const definitions = new SvgDefinitions({ layers: new Map(), variables: new Map() });
  const shapes = bordersSvg(look, borderBoxOf({ x: 0, y: 0, width: 100, height: 60, look }), definitions).join("");
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="100" height="60">${definitions.markup.join("")}${shapes}</svg>`;
  const { pixels } = new Resvg(svg).render();
  const colorAt = (x: number, y: number) => pixels.subarray((y * 100 + x) * 4, (y * 100 + x) * 4 + 4).toString("hex");
  const [red, blue, nothing] = ["ff0000ff", "0000ffff", "00000000"];
  expect([colorAt(1, 1), colorAt(98, 58), colorAt(50, 30)]).toEqual([nothing, nothing, nothing]);
  expect([colorAt(5, 30), colorAt(6, 10), colorAt(50, 0), colorAt(99, 30)]).toEqual([red, red, blue, blue]);
});
