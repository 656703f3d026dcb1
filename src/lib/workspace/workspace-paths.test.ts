import { afterEach, expect, test, vi } from "vitest";
import { toDisplayWorkspacePath } from "./display-path";
import { htmlPathFromUrl, resolveWorkspaceHtml } from "./served-html";
import { findLinkedFile, withPageAssets } from "./use-workspace-html-page";

afterEach(() => vi.unstubAllGlobals());

test.each([
  ["https://Host.example/a%20b.html?x=/1", "/a b.html"],
  ["/reports/q3.HTM#top", "/reports/q3.HTM"],
  ["http://host/100%.html", "/100%.html"],
  ["report.html", undefined],
  ["host/docs/", undefined],
])("the page of %s is %s", (address, path) => {
  expect(htmlPathFromUrl(address)).toBe(path);
});

test("resolves a page to the folder that is served, else to its shortest matching path", () => {
  const files = ["/workspace/old/site/index.html", "/workspace/site/index.html"];
  expect(resolveWorkspaceHtml("/site/index.html", files)).toBe("/workspace/site/index.html");
  expect(resolveWorkspaceHtml("/none.html", files)).toBe("/workspace/none.html");
  const sites = ["/workspace/index.html", "/workspace/shop/index.html", "/workspace/blog/index.html"];
  const root = (command: string) => resolveWorkspaceHtml("/index.html", sites, command).slice(0, -"/index.html".length);
  expect(root("cd /workspace/blog && python3 -m http.server 3001")).toBe("/workspace/blog");
  expect(root("npx serve ./shop")).toBe("/workspace/shop");
  expect(root("npx serve")).toBe("/workspace");
});

test.each([
  ["/workspace/.zendrel/memory/notes.md", "/workspace/.orvane/memory/notes.md"],
  ["C:\\work\\.zendrel\\zendrel.yml", "C:\\work\\.orvane\\orvane.yml"],
  ["my.zendrel.txt", "my.zendrel.txt"],
  ["/workspace/zendrel.md/a", "/workspace/zendrel.md/a"],
])("%s is shown as %s", (path, shown) => {
  expect(toDisplayWorkspacePath(path)).toBe(shown);
});

test("a page that loads again while its computer sleeps keeps its styles", async () => {
  const readFile = vi.fn().mockResolvedValue(Response.json({ error: "The computer is asleep" }, { status: 409 }));
  readFile.mockResolvedValueOnce(Response.json({ type: "text", content: "p { color: red }" }));
  vi.stubGlobal("fetch", readFile);
  const assets = new Map<string, string>();
  const load = () =>
    withPageAssets({ botId: "b", threadId: "t" }, "/workspace/a.html", '<link rel="stylesheet" href="a.css">', assets);
  const page = await load();
  expect(page).toContain("color: red");
  expect(await load()).toBe(page);
});

test("the images in a page's styles and style sheets are shown", async () => {
  const files = new Map([
    ["/workspace/site/css/style.css", `.a { background: url("../img/my team.png") } .b { src: url(a.woff2) }`],
    ["/workspace/site/img/my team.png", btoa("\x89PNG team")],
    ["/workspace/site/img/hero.png", btoa("\x89PNG hero")],
  ]);
  vi.stubGlobal("fetch", async (url: string) => {
    const path = new URL(url, "http://localhost").searchParams.get("path") ?? "";
    const content = files.get(path);
    if (content === undefined) return Response.json({ error: "No such file" }, { status: 404 });
    return Response.json(path.endsWith(".css") ? { type: "text", content } : { content, encoding: "base64" });
  });
  const script = `<script>show(imageUrl("img/hero.png"))</script>`;
  const page = `<link rel="stylesheet" href="css/style.css"><p style="background: url('img/hero.png'), url(no.png)">${script}`;
  expect(await withPageAssets({ botId: "b", threadId: "t" }, "/workspace/site/index.html", page)).toBe(
    `<style>\n.a { background: url(data:image/png;base64,${btoa("\x89PNG team")}) } .b { src: url(a.woff2) }\n</style>` +
      `<p style="background: url(data:image/png;base64,${btoa("\x89PNG hero")}), url(no.png)">${script}`,
  );
});

test("references from a server's root lead to the nearest folder around the page that has the file", async () => {
  const files = new Map([
    ["/workspace/shop/style.css", "p { color: red }"],
    ["/workspace/style.css", "p { color: blue }"],
    ["/workspace/shop/index.html", ""],
    ["/workspace/shop/about/index.html", ""],
    ["/workspace/shop/team.html", ""],
  ]);
  vi.stubGlobal("fetch", async (url: string) => {
    const wanted = new URL(url, "http://localhost").searchParams.get("path") ?? "";
    const path = wanted.startsWith("/workspace/") ? wanted : `/workspace${wanted}`;
    const content = files.get(path);
    return content === undefined
      ? Response.json({ error: "No such file" }, { status: 404 })
      : Response.json({ type: "text", content, path });
  });
  const owner = { botId: "b", threadId: "t" };
  const load = (page: string, reference: string) =>
    withPageAssets(owner, page, `<link rel="stylesheet" href="${reference}">`);
  expect(await load("/workspace/shop/index.html", "/style.css")).toContain("red");
  expect(await load("/workspace/shop/about/index.html", "/style.css")).toContain("red");
  expect(await load("/workspace/blog/index.html", "/style.css")).toContain("blue");
  expect(await load("/workspace/shop/about/index.html", "style.css")).toContain("<link");

  const links = [
    ["index.html", "/", "/workspace/index.html"],
    ["index.html", "/shop/team.html", "/workspace/shop/team.html"],
    ["index.html", "/lost.html", "/workspace/lost.html"],
    ["shop/index.html", "/", "/workspace/shop/index.html"],
    ["shop/index.html", "/about/?from=home", "/workspace/shop/about/index.html"],
    ["shop/about/index.html", "/", "/workspace/shop/index.html"],
    ["shop/about/index.html", "/team.html#ann", "/workspace/shop/team.html"],
    ["shop/about/index.html", "../", "/workspace/shop/index.html"],
    ["shop/about/index.html", "/lost.html", "/workspace/shop/about/lost.html"],
    ["shop/about/index.html", "/workspace/notes.md", "/workspace/notes.md"],
    ["shop/about/index.html", "//example.com/a.html", undefined],
  ] as const;
  for (const [page, reference, file] of links) {
    expect(await findLinkedFile(owner, reference, `/workspace/${page}`), reference).toBe(file);
  }
});
