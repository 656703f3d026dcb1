import type { Response } from "playwright-core";
import { startApp } from "../e2e/app";
import type { Benchmark } from "./benchmark";

export const benchmarks: readonly Benchmark[] = [
  {
    name: "first load: script before the first signed-in screen, in megabytes",
    limit: 1.6,
    async measure() {
      const app = await startApp();
      try {
        const page = await app.signIn();
        const messageBox = page.getByRole("textbox", { name: /^Message / });
        await messageBox.waitFor();
        const scripts: Response[] = [];
        page.on("response", (response) => response.request().resourceType() === "script" && scripts.push(response));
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
