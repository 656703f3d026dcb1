import { expect, test } from "vitest";
import { Faults } from "../faults/faults";
import { openFonts } from "./service";

const handle = openFonts({ faults: new Faults() }).handlerForHost?.("fonts.localhost");
const get = async (path: string) => (await handle?.(new Request(`http://fonts.localhost${path}`))) ?? Response.error();

test.each([
  ["Bebas+Neue", 200],
  ["Roboto+Mono:wght@400;700", 200],
  ["Inter:ital,wght@0,100;1,900", 200],
  ["Lora:wght@300;400", 400],
  ["Caveat:ital,wght@0,400;1,400", 400],
  ["Roboto", 400],
  ["Lora:wght@../index", 400],
])("responds to the family %s with %i", async (spec, status) => {
  expect((await get(`/css2?family=${spec}&display=swap`)).status).toBe(status);
});

test("serves the font files of a stylesheet to any origin, and no other file", async () => {
  const css = await (await get("/css2?family=Lora:ital,wght@1,700")).text();
  const font = await get(/url\((\S+latin-700-italic\.woff2)\)/.exec(css)?.[1] ?? "");
  expect(font.headers.get("access-control-allow-origin")).toBe("*");
  expect((await font.text()).slice(0, 4)).toBe("wOF2");
  expect((await get("/files/lora/..%2Fpackage.json")).status).toBe(404);
});
