import tailwind from "@tailwindcss/vite";
import { chromium, type Page } from "playwright-core";
import { build, type Plugin } from "vite";
import { findBrowser } from "../scripts/browser.mjs";

/** File name of the single CSS bundle, if the script imports any CSS. */
const STYLES = "style.css";

/**
 * Runs a measurement in a real browser, on a page that loads a production build of one script from this folder. The
 * lazily loaded syntax highlighter and math renderer are left out of that build. Rejects if the page throws.
 */
export async function withPage(
  script: string,
  measure: (page: Page) => Promise<number>,
  plugins: readonly Plugin[] = [],
): Promise<number> {
  const files = await buildScript(script, plugins);
  const browser = await chromium.launch({ executablePath: findBrowser(), args: ["--disable-background-networking"] });
  try {
    const page = await browser.newPage();
    await page.route("**/*", (route) => {
      const name = new URL(route.request().url()).pathname.slice(1);
      if (name === "") {
        const styles = files.has(STYLES) ? `<link rel="stylesheet" href="/${STYLES}">` : "";
        const body = `<!doctype html>${styles}<script type="module" src="/${script}.js"></script>`;
        return route.fulfill({ body, contentType: "text/html" });
      }
      const body = files.get(name);
      const contentType = name === STYLES ? "text/css" : "text/javascript";
      return body === undefined ? route.abort() : route.fulfill({ body, contentType });
    });
    await page.goto("http://benchmark.localhost/", { waitUntil: "load" });
    const broken = new Promise<never>((_, reject) => page.once("pageerror", reject));
    return await Promise.race([measure(page), broken]);
  } finally {
    await browser.close();
  }
}

async function buildScript(script: string, plugins: readonly Plugin[]): Promise<ReadonlyMap<string, string | Buffer>> {
  // Force React's production build: the development build has extra costs that grow with list length.
  process.env.NODE_ENV = "production";
  const built = await build({
    configFile: false,
    logLevel: "error",
    mode: "production",
    plugins: [tailwind(), ...plugins],
    resolve: { tsconfigPaths: true },
    build: {
      write: false,
      cssCodeSplit: false,
      rollupOptions: {
        input: `bench/${script}.tsx`,
        external: [/^shiki/, /^katex/],
        output: { entryFileNames: "[name].js", chunkFileNames: "[name].js", assetFileNames: "[name][extname]" },
      },
    },
  });
  const outputs = [built].flat().flatMap((result) => ("output" in result ? result.output : []));
  return new Map(outputs.map((file) => [file.fileName, file.type === "chunk" ? file.code : Buffer.from(file.source)]));
}
