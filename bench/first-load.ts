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
        // Load the page as users do, without the code that only tests need. This runs before the page's modules.
        await page.addInitScript(() =>
          document.addEventListener("readystatechange", () => {
            const settings = document.querySelector<HTMLMetaElement>("meta[name=orvane-settings]");
            if (settings) settings.content = settings.content.replace("testing", "");
          }),
        );
        await page.reload();
        await messageBox.waitFor();
        return await page.evaluate(() => {
          const resources = performance.getEntriesByType("resource") as PerformanceResourceTiming[];
          const scripts = resources.filter(({ name }) => new URL(name).pathname.endsWith(".js"));
          if (scripts.length === 0) throw new Error("The page has loaded no script");
          return scripts.reduce((size, script) => size + script.decodedBodySize, 0) / 1e6;
        });
      } finally {
        await app.stop();
      }
    },
  },
];
