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
