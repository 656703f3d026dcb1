import type { Response } from "playwright-core";
import { startApp } from "../e2e/app";
import type { Benchmark } from "./benchmark";

export const benchmarks: readonly Benchmark[] = [
  {
    name: "first load: script before the first signed-in screen, in megabytes",
    limit: 1.5,
    async measure() {
      const app = await startApp();
      try {
        const page = await app.signIn();
        const messageBox = page.getByRole("textbox", { name: /^Message / });
        await messageBox.waitFor();
        const scripts: Response[] = [];
        // Count scripts only from the reload on. Until then, the page still loads those that its first screen did not need.
        page.once("framenavigated", () =>
          page.on("response", (response) => response.request().resourceType() === "script" && scripts.push(response)),
        );
        // Load the page as users do, without the code that only tests need. This runs before the page's modules.
        await page.addInitScript(() =>
          document.addEventListener("readystatechange", () => {
            const settings = document.querySelector<HTMLMetaElement>("meta[name=orvane-settings]");
            if (settings) settings.content = settings.content.replace("testing", "");
          }),
        );
        await page.reload();
        await messageBox.waitFor();
        const sizes = await Promise.all(scripts.map(async (script) => (await script.body()).length));
        return sizes.reduce((sum, size) => sum + size, 0) / 1e6;
      } finally {
        await app.stop();
      }
    },
  },
];
