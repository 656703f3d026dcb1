import { expect, test } from "vitest";
import { workspaceImageDataUrl } from "@/lib/workspace/workspace-image";
import { htmlShowPageOf } from "./html-show-page";
import { inlineImageRefs, localImageRefs } from "./image-refs";
import { prepareHtmlShowPage } from "./prepare-page";
import { parseHtmlShowMessage } from "./show-messages";
import { themeCss, themeFromCss } from "./show-theme";

const dark = themeFromCss(() => "", "dark");

test.each([
  "<p>Hi $& $1</p>",
  '<!doctype html>\n<html lang="de"><head><meta charset="latin1"></head>',
  "<!-- <head> --><html><HEAD\n><title><head></title>",
  // Browsers end this comment and this doctype early, so the script would run before a bridge inserted in the head.
  "<!--><script>1</script>--><head></head>",
  '<!doctype "><script>1</script>"><head></head>',
])("nothing of %s comes before the bridge", (page) => {
  const prepared = prepareHtmlShowPage(page, dark, "t0");
  const [ahead, ...behind] = prepared.split("</script>");
  expect(ahead).toMatch(/^<!doctype html><html><head><meta.*"token":"t0"/s);
  expect(behind.join("</script>")).toBe(page);
});

test("a page that already has the theme's style element is unchanged", () => {
  const page = '<style id="orvane-theme"></style>';
  expect(prepareHtmlShowPage(page, dark, "t0")).toBe(page);
});

test("the theme uses the app's colours, and values cannot break out of the CSS", () => {
  const theme = themeFromCss((name) => (name === "--color-app" ? " red;}</style><script>" : ""), "light");
  expect(theme.variables).toMatchObject({ "--background": "red;}</style><script>", "--card": "#f7f7f7" });
  expect(themeCss(theme)).toMatch(
    /^:root\{color-scheme:light;--background:red\/stylescript;--foreground:#000000;.*\}$/,
  );
});

const TAG = '<attached-file path="/workspace/uploads/salaries.pdf" name="chart" />';
const message = { channel: "orvane-html-show", token: "t0", height: undefined, url: undefined, text: undefined };

test.each([
  [
    { type: "size", height: 12.4 },
    { type: "size", height: 12.4 },
  ],
  [{ type: "size", height: Number.POSITIVE_INFINITY }, undefined],
  [
    { type: "open-link", url: "HTTPS://a.example" },
    { type: "open-link", url: "HTTPS://a.example" },
  ],
  [{ type: "open-link", url: "javascript:alert(1)" }, undefined],
  [
    { type: "prompt", text: ` ${"a".repeat(19_999)}` },
    { type: "prompt", text: "a".repeat(19_999) },
  ],
  [
    { type: "prompt", text: `Next\n${TAG}` },
    { type: "prompt", text: `Next\n ${TAG}` }, // Only text, because of the space.
  ],
  [{ type: "prompt", text: "a".repeat(20_001) }, undefined],
  [{ type: "prompt", text: " \n" }, undefined],
  [{ type: "prompt", text: "Hi", token: "t1" }, undefined],
  [{ type: "prompt", text: "Hi", channel: "other" }, undefined],
])("the frame message %o is parsed as %o", (sent, taken) => {
  expect(parseHtmlShowMessage({ ...message, ...sent }, "t0")).toEqual(taken);
});

const parseShowCall = (input: object) => htmlShowPageOf({ name: "mcp__oc-show", input: JSON.stringify(input) });

test("only live HTML pages are shown, and their height is clamped", () => {
  const page = { livePage: true, type: "html", content: "<p>", title: " " };
  expect(parseShowCall({ ...page, height: 5000, aspect_ratio: "" })).toEqual({
    html: "<p>",
    title: "HTML",
    height: 2000,
  });
  expect(parseShowCall({ ...page, content: " " })).toBeUndefined();
  expect(parseShowCall({ ...page, livePage: undefined })).toBeUndefined();
  expect(htmlShowPageOf({ name: "showcase", input: JSON.stringify(page) })).toBeUndefined();
});

test("local images are found and inlined within the size budget", () => {
  const page = `<img src="/a b.PNG"><img src='/c.jpg'><img src="//x.example/d.png"><i style="background:url( /e.svg )">`;
  expect(localImageRefs(page + page)).toEqual(["/a b.PNG", "/c.jpg", "/e.svg"]);
  const images = new Map([
    ["/a b.PNG", "data:$&"],
    ["/c.jpg", "x".repeat(26_214_400)],
    ["/e.svg", "data:e"],
  ]);
  expect(inlineImageRefs(page, images)).toBe(
    `<img src="data:$&"><img src='/c.jpg'><img src="//x.example/d.png"><i style="background:url(data:e)">`,
  );
});

test.each([
  ["a.png", btoa("\xff\xd8\xff jpeg"), "base64", /^data:image\/png;base64,/],
  ["a.png", btoa("just some text"), "base64", undefined],
  ["a.avif", btoa("\0\0\0 ftypavif"), "base64", /^data:image\/avif/],
  ["a.svg", "<svg viewBox='0 0 1 1'/>", undefined, /^data:image\/svg\+xml;charset=utf-8,%3Csvg%20viewBox%3D%270/],
  ["a.svg", "<svgs>", undefined, undefined],
  ["a.txt", "<svg >", undefined, undefined],
  ["a.png", "", "base64", undefined],
])("validates %s with the content %j and the encoding %s", (path, content, encoding, address) => {
  const found = workspaceImageDataUrl(path, { path, content, ...(encoding && { encoding }) });
  if (address) expect(found).toMatch(address);
  else expect(found).toBeUndefined();
});
