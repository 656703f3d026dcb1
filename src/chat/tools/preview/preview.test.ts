import { expect, test } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import { collectPageAssets, inlinePageAssets } from "@/lib/workspace/page-assets";
import { findLocalServer } from "./local-link";
import { linkedPage, servedFile } from "./served-file";

const PAGE = "/workspace/site/index.html";

test("a page's local assets are resolved to workspace paths, styles first", () => {
  const page = `<img src=../logo.png?v=1><img src='../my%20logo.png'><SCRIPT type="module" src="/app/main.js"></SCRIPT>
    <link rel=icon href=icon.png><link title="a>b" rel="stylesheet" href="./style.css#x"><img data-src="no.png">
    <link rel="stylesheet" href="//fonts.example/a.css"><script src="https://cdn.example/a.js"></script>`;
  expect(collectPageAssets(page, PAGE)).toEqual([
    { kind: "style", path: "/workspace/site/style.css" },
    { kind: "script", path: "/app/main.js" },
    { kind: "image", path: "/workspace/logo.png" },
    { kind: "image", path: "/workspace/my logo.png" },
  ]);
  const many = Array.from({ length: 45 }, (_, index) => `<img src="${index}.png">`).join("");
  expect(collectPageAssets(`${many}<script src="a.js"></script>`, PAGE)).toHaveLength(40);
});

test("a hostile page gets no other files by referring to them as scripts or styles", () => {
  const page = `<script type="text/plain" src="/workspace/.env"></script><script src="/home/notes.txt?.js"></script>
    <link rel="stylesheet" href="/home/.ssh/id_ed25519"><link rel="stylesheet" href="data.json#.css">`;
  expect(collectPageAssets(page, PAGE)).toEqual([]);
});

test("a hostile page of many unfinished tags cannot freeze the app", () => {
  const before = process.cpuUsage();
  expect(collectPageAssets("<img ".repeat(100_000), PAGE)).toEqual([]);
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
});

test("loaded assets are inlined and missing ones stay references", () => {
  const page =
    `<link rel="stylesheet" href="style.css"><script type="module" src="a.js"></script>` +
    `<script defer src="b.js"></script><script src="c.js"></script><img alt="" src=d.png>`;
  const files = { "style.css": "p{content:'$&'}", "a.js": `"</SCRIPT>"`, "b.js": "b()", "d.png": "data:d" };
  const loaded = new Map(Object.entries(files).map(([name, text]) => [`/workspace/site/${name}`, text]));
  expect(inlinePageAssets(page, PAGE, loaded)).toBe(
    `<style>\np{content:'$&'}\n</style><script type="module">\n"<\\/SCRIPT>"\n</script>` +
      `<script defer src="data:text/javascript,b()"></script><script src="c.js"></script><img alt="" src="data:d">`,
  );
});

const toolMessage = (tool: Partial<ToolCall>): ChatMessage => {
  return { id: "1", role: "bot", at: 1, kind: "activity", tool: { name: "bash", ...tool } };
};

test.each([
  [
    "localhost:3000/site/index.html?a",
    [toolMessage({ input: 'cat "/workspace/app/site/index.html"' })],
    "/workspace/app/site/index.html",
  ],
  ["localhost:3000/index.html", [toolMessage({ summary: "site/index.html" })], "/workspace/site/index.html"],
  ["localhost:3000/site/index.html", [toolMessage({ output: "/workspace/other.html" })], "/workspace/site/index.html"],
  ["localhost:3000/site/", [], undefined],
])("finds the file that is served at %s", (label, messages, file) => {
  expect(servedFile(label, messages)).toBe(file);
});

test("a long hostile output of a command cannot freeze the app that looks for a served file in it", () => {
  const before = process.cpuUsage();
  const output = `http://localhost:3000/index.html ${"=/".repeat(200_000)}`;
  expect(servedFile("localhost:3000/index.html", [toolMessage({ output })])).toBe("/workspace/index.html");
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
});

test.each([
  { link: "about%20us.html#team", page: "/site/about%20us.html#team", file: "/site/about us.html" },
  { link: "/", page: "/", file: "/index.html" },
  { link: "/b.html", page: "/b.html", file: "/b.html" },
  { link: "b.html", page: "/b.html", file: "/b.html", start: { page: "/", file: "/index.html" } },
  { link: "/prices.pdf", page: "/prices.pdf", file: undefined },
  { link: "//other.example/b.html", page: undefined },
])("a link to $link leads to $page of the same server, also behind a proxy", ({ link, page, file, start }) => {
  const addresses = { url: "https://api.example/p/box/3000", label: "localhost:3000", path: "/workspace/www" };
  const on = (end: string, fileEnd?: string) => ({
    url: addresses.url + end,
    label: addresses.label + end,
    path: fileEnd && addresses.path + fileEnd,
  });
  const shown = start ? on(start.page, start.file) : on("/site/index.html?a", "/site/index.html");
  expect(linkedPage(shown, link)).toEqual(page && on(page, file));
});

test.each([
  ["http://localhost:3000/b?c", { url: "https://api.example/p/box/3000/b?c" }],
  ["http://127.0.0.1:4000", { url: "https://api.example/p/box/4000/" }],
  ["http://localhost:5000/", "user's computer"],
  ["https://orvane.example/", "user's computer"],
])("a reply's link to %s opens %s", (link, server) => {
  const served = (port: number, path: string) => {
    const preview = { url: `https://api.example/p/box/${port}${path || "/"}`, label: `localhost:${port}${path}` };
    return toolMessage({ preview });
  };
  expect(findLocalServer(link, [served(3000, "/site/index.html"), served(4000, "")])).toEqual(server);
});

const toThisPc = { name: "zendrel_connectors_call", input: '{"connector":"my-computer","action":"zoravar.cua.call"}' };
const served = { preview: { url: "https://p/5000/", label: "localhost:5000" } };

test.each([
  ["bot's", [{ input: "curl -s http://localhost:5000/" }]],
  ["user's", [{ input: "curl -s http://localhost:50001/" }]],
  ["user's", [{ input: "cat README.md", output: "Open http://localhost:5000 on your computer" }]],
  [
    "bot's",
    [{ input: "npm run dev", output: "API on 0.0.0.0:5000", preview: { url: "https://p", label: "localhost:1" } }],
  ],
  ["user's", [{ input: "zendrel connectors call my-computer.shell.exec 'curl localhost:5000'" }]],
  ["user's", [served, { ...toThisPc, output: "Local: http://localhost:5000/" }]],
  ["bot's", [{ ...toThisPc, output: "Local: http://localhost:5000/" }, { input: "curl localhost:5000" }]],
  ["bot's", [{ input: "curl localhost:5000" }, { name: "zendrel_connectors_call", input: "See localhost:5000" }]],
])("localhost:5000 is the %s computer after the calls %j", (owner, calls) => {
  expect(findLocalServer("http://localhost:5000/a", calls.map(toolMessage))).toBe(`${owner} computer`);
});
