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

test.each([
  { html: '<div id="root"></div><script type="module" src="/src/main.tsx"></script>', isRefused: true },
  { html: '<script type="module" src="./a.js"></script><noscript>No</noscript><div id="app"></div>', isRefused: true },
  { html: '<canvas>No</canvas><script type="module" src="game.js"></script>', isRefused: true },
  { html: '<h1>Shown</h1><script type="module" src="/menu.js"></script>', isRefused: false },
  { html: '<p><img src="a.png"></p><script type="module" src="/menu.js"></script>', isRefused: false },
  // The scripts that fill these pages run on the phone.
  { html: '<div id="root"></div><script type="module" src="https://cdn.example.com/a.js"></script>', isRefused: false },
  { html: '<script type="module" src="/@vite/client"></script><body><script src="a.js"></script>', isRefused: false },
])("a page that would be blank without its module scripts is refused: $html", async ({ html, isRefused }) => {
  const { port, close } = await listenOnLoopback(0, (server) =>
    server.on("request", (_, response) => response.setHeader("content-type", "text/html").end(html)),
  );
  onTestFinished(close);
  const page = openLocalPage(`http://localhost:${port}/`);
  if (isRefused) await expect(page).rejects.toThrow("Open it on the computer");
  else expect((await page).bytes.toString()).toContain("<script");
});
