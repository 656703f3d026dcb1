import { listenOnLoopback } from "@shared/start/listen";
import { expect, onTestFinished, test } from "vitest";
import { openLocalPage } from "./local-page";
import { MAX_MEDIA } from "./media";

test("a page whose files are endless is shown without most of them", async () => {
  const pictures = Array.from({ length: 100 }, (_, index) => `<img src="/picture?${index}">`).join("");
  const { port, close } = await listenOnLoopback(0, (server) =>
    server.on("request", ({ url = "" }, response) => {
      const [type, body] = url.startsWith("/picture")
        ? ["image/png", Buffer.alloc(MAX_MEDIA / 10)]
        : url === "/style.css"
          ? ["text/css", '@import "style.css";'.repeat(300)]
          : ["text/html", `<h1>Shown</h1><link rel="stylesheet" href="style.css">${pictures}`];
      response.setHeader("content-type", type).end(body);
    }),
  );
  onTestFinished(close);
  const { bytes } = await openLocalPage(`http://127.0.0.1:${port}/`);
  expect(bytes.toString()).toContain("<h1>Shown</h1>");
  expect(bytes.length).toBeLessThan(MAX_MEDIA * 2);
});

test("a page gets nothing from other local servers", async () => {
  const requested: string[] = [];
  const other = await listenOnLoopback(0, (server) =>
    server.on("request", ({ url = "" }, response) => {
      requested.push(url);
      response.setHeader("content-type", url.endsWith(".css") ? "text/css" : "image/png").end("secret");
    }),
  );
  onTestFinished(other.close);
  const secret = `http://127.0.0.1:${other.port}`;
  const links = (start: string) =>
    `<link rel="stylesheet" href="${start}/a.css"><img src="${start}/a.png"><style>@import "${start}/b.css";</style>`;
  const pages: Readonly<Record<string, string>> = {
    "/direct": `${links(secret)}<link rel="stylesheet" href="/imports.css">`,
    "/base": `<base href="${secret}">${links("")}`,
    "/redirected": links("/away"),
  };
  const { port, close } = await listenOnLoopback(0, (server) =>
    server.on("request", ({ url = "" }, response) => {
      if (url.startsWith("/away")) response.writeHead(302, { location: secret + url }).end();
      else if (url === "/imports.css")
        response.setHeader("content-type", "text/css").end(`@import "${secret}/c.css"; a { b: url(${secret}/c.png) }`);
      else response.setHeader("content-type", "text/html").end(pages[url]);
    }),
  );
  onTestFinished(close);
  for (const path of Object.keys(pages)) await openLocalPage(`http://127.0.0.1:${port}${path}`);
  expect(requested).toEqual([]);
});
