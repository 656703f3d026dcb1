import { mkdtemp, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { createPageFileHandler } from "./page-files";

test.each([
  ["/", "frame-ancestors 'self'"],
  ["/pair", "frame-ancestors 'self'"],
  ["/index.html", "frame-ancestors 'self'"],
  ["//index.html", "frame-ancestors 'self'"],
  ["/a%2f..%2findex.html", "frame-ancestors 'self'"],
  ["/INDEX.HTML", "frame-ancestors 'self'"], // Some file systems ignore the case of names.
  ["/html-frame.html?1", "upgrade-insecure-requests"],
  ["//html-frame.html", "upgrade-insecure-requests"],
])("no spelling of a document's address avoids its content security policy (%s)", async (path, policy) => {
  const folder = await mkdtemp(join(tmpdir(), "page-files-"));
  for (const name of ["index.html", "html-frame.html"]) await writeFile(join(folder, name), "<p>");
  const { status, headers } = await createPageFileHandler(folder, {})(new Request(`http://localhost${path}`));
  expect([status, headers.get("content-security-policy")]).toEqual([200, expect.stringContaining(policy)]);
});

test("the document's headers name its scripts and styles, so that the browser requests them at once", async () => {
  const folder = await mkdtemp(join(tmpdir(), "page-files-"));
  const document = '<script src="/assets/a-1.js"></script><link href="/assets/b_2.css"><link href="/app-icon.svg">';
  await writeFile(join(folder, "index.html"), document);
  const { headers } = await createPageFileHandler(folder, {})(new Request("http://localhost/"));
  const links = [
    "</assets/a-1.js>; rel=modulepreload; crossorigin",
    "</assets/b_2.css>; rel=preload; as=style; crossorigin",
  ];
  expect(headers.get("link")).toBe(links.join(", "));
});
