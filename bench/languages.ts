import { startApp } from "../e2e/app";
import { LANGUAGES } from "../src/i18n/checks/languages";
import type { Benchmark } from "./benchmark";

export const benchmarks: readonly Benchmark[] = [
  {
    name: "languages: translations that a start in English downloads",
    limit: 0,
    measure: async () => (await translationsAtStart("en-US")).length,
  },
  {
    name: "languages: translations that a start in German downloads besides the German one",
    limit: 0,
    async measure() {
      const translations = await translationsAtStart("de-DE");
      if (!translations.includes("de")) throw new Error("The start did not load the German texts");
      return translations.length - 1;
    },
  },
];

/** Signs in with a browser that uses this locale. Returns the languages whose messages it has downloaded. */
async function translationsAtStart(locale: string): Promise<readonly string[]> {
  const app = await startApp();
  try {
    const device = await app.browser.newContext({ locale, viewport: { width: 1100, height: 750 } });
    const urls = new Set<string>();
    device.on("request", (request) => request.resourceType() === "script" && urls.add(request.url()));
    await app.signIn(device);
    const codes = await Promise.all(Array.from(urls, async (url) => (await fetch(url)).text()));
    return Object.entries(LANGUAGES).flatMap(([language, { table }]) => {
      const [sample] = Object.values(table).sort((one, other) => other.length - one.length);
      return sample && codes.some((code) => code.includes(sample)) ? [language] : [];
    });
  } finally {
    await app.stop();
  }
}
