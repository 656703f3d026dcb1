import { expect, test } from "vitest";
import { selfContainedPage } from "./self-contained-page";

const address = new URL("http://localhost:3000/");

test("all ways to refer to a file in a style are replaced with the file", async () => {
  const style = `@import "a.css"; @import url( 'a.css' ) ; b { c: url("a b.png") url( 'a.png' ) url(a.png) }`;
  const page = await selfContainedPage(`<style>${style}</style>`, address, async ({ pathname }) =>
    pathname.endsWith("css")
      ? { bytes: Buffer.from("i{}"), mime: "text/css" }
      : { bytes: Buffer.from("x"), mime: "image/png" },
  );
  const picture = 'url("data:image/png;base64,eA==")';
  expect(page).toContain(`<style>i{} i{} b { c: ${picture} ${picture} ${picture} }</style>`);
});

test.each(["@import", "url(", "@import x", "url(x"])("many spaces after %s cannot freeze the parser", async (start) => {
  const before = process.cpuUsage();
  await selfContainedPage(`<style>${start}${" ".repeat(100_000)}"</style>`, address, async () => undefined);
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
});
