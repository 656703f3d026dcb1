/* Builds exported code as its users would: pasted into an empty project of each framework, one board after another. */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { svelte, vitePreprocess } from "@sveltejs/vite-plugin-svelte";
import tailwind from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import vue from "@vitejs/plugin-vue";
import type { Page } from "playwright-core";
import { build } from "vite";
import type { DesignArtboard } from "../shared/design/types";
import { EXPORTED_PICTURES } from "./exported-boards";

export const FRAMEWORKS = ["react", "tailwind", "vue", "svelte"] as const;
export type Framework = (typeof FRAMEWORKS)[number];

/** One exported board. */
export interface ExportedCode {
  readonly board: DesignArtboard;
  readonly code: string;
}

export interface BuiltProjects {
  /** Shows all boards of one framework at their canvas positions, each in an element with the board's id. */
  open(page: Page, framework: Framework): Promise<void>;
}

const EXTENSIONS = { react: "jsx", tailwind: "jsx", vue: "vue", svelte: "svelte" };
const FILE_COMMENT = /^<!-- (\w+\.(?:vue|svelte)) -->$/m;
const KEYFRAMES_COMMENT = /\/\* Add these keyframes to your global CSS for the animations:\n([\s\S]*?)\n\*\//g;

/** The text styles that new projects begin with. They must not change exported boards. */
const PROJECT_STYLES = "color: silver; font: 18px/2 serif; letter-spacing: 1px;";

/** The source of a function that mounts a component, by framework. */
const MOUNT = {
  react: `import { createElement } from "react"; import { createRoot } from "react-dom/client";
    export default (component, element) => createRoot(element).render(createElement(component));`,
  vue: `import { createApp } from "vue"; export default (component, element) => createApp(component).mount(element);`,
  svelte: `import { mount } from "svelte"; export default (component, target) => mount(component, { target });`,
};

/** Builds one bundle with the boards of all frameworks. */
export async function buildProjects(
  exports: Readonly<Record<Framework, readonly ExportedCode[]>>,
): Promise<BuiltProjects> {
  // Use a folder inside the repository, so that the frameworks' packages are resolved.
  mkdirSync("dist", { recursive: true });
  const folder = mkdtempSync("dist/exported-");
  const write = (name: string, text: string) => {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), text);
  };
  for (const framework of FRAMEWORKS) {
    writeBoards(framework, exports[framework], (name, text) => write(`${framework}/${name}`, text));
  }
  const built = await build({
    configFile: false,
    logLevel: "error",
    plugins: [react(), vue(), svelte({ configFile: false, preprocess: vitePreprocess({ script: false }) }), tailwind()],
    build: {
      write: false,
      assetsInlineLimit: 0,
      rollupOptions: {
        input: Object.fromEntries(FRAMEWORKS.map((framework) => [framework, join(folder, framework, "main.js")])),
        output: { entryFileNames: "[name].js", chunkFileNames: "[name]-[hash].js", assetFileNames: "[name][extname]" },
      },
    },
  }).finally(() => rmSync(folder, { recursive: true }));
  const outputs = [built].flat().flatMap((result) => ("output" in result ? result.output : []));
  const files = new Map(
    outputs.map((file) => [file.fileName, file.type === "chunk" ? file.code : Buffer.from(file.source)]),
  );
  return {
    async open(page, framework) {
      const fonts = exports[framework].flatMap(({ code }) => code.match(/<link [^>]*>/g) ?? []);
      const styles = `<link rel="stylesheet" href="/${framework}.css">`;
      const html = `<!doctype html><meta charset="utf-8">${[...new Set(fonts)].join("")}${styles}<body><script type="module" src="/${framework}.js"></script>`;
      await page.route("http://exported.localhost/**", (route) => {
        const name = decodeURIComponent(new URL(route.request().url()).pathname.slice(1));
        const body = name ? (files.get(name) ?? EXPORTED_PICTURES[name]) : html;
        const contentType =
          { css: "text/css", js: "text/javascript", png: "image/png" }[name.split(".").at(-1) ?? ""] ?? "text/html";
        return body === undefined ? route.abort() : route.fulfill({ body, contentType });
      });
      await page.goto("http://exported.localhost/", { waitUntil: "networkidle" });
      await page.waitForFunction(
        (count) => document.querySelectorAll("[data-board] > *").length === count,
        exports[framework].length,
      );
    },
  };
}

function writeBoards(
  framework: Framework,
  exports: readonly ExportedCode[],
  write: (name: string, text: string) => void,
) {
  const extension = EXTENSIONS[framework];
  const lines = exports.map(({ board: { id, x, y }, code }) => {
    const [page = "", ...files] = code.split(FILE_COMMENT);
    write(`${id}.${extension}`, page);
    // Boards share the files of components, so each board replaces those of the boards before it.
    for (let index = 0; index < files.length; index += 2) write(files[index] ?? "", files[index + 1] ?? "");
    return `import ${id} from "./${id}.${extension}"; show("${id}", ${x}, ${y}, ${id});`;
  });
  const keyframes = exports.flatMap(({ code }) =>
    Array.from(code.matchAll(KEYFRAMES_COMMENT), ([, rules = ""]) => rules),
  );
  const tailwindImport = framework === "tailwind" ? '@import "tailwindcss" source(none);\n@source "./**/*.jsx";\n' : "";
  // Projects with Tailwind have no styles for headings, because these would take precedence over its classes.
  const selector = framework === "tailwind" ? "body" : "body, h1, h2";
  // Make the content unique, because Vite would merge identical style sheets.
  const styles = `body { --framework: ${framework}; text-align: center; } ${selector} { ${PROJECT_STYLES} }`;
  write("main.css", `${tailwindImport}${styles}\n${keyframes.join("\n")}`);
  write("mount.js", MOUNT[framework === "tailwind" ? "react" : framework]);
  write(
    "main.js",
    `import "./main.css"; import mount from "./mount.js";
    function show(id, x, y, component) {
      const element = Object.assign(document.createElement("div"), { id });
      element.dataset.board = id;
      element.style.cssText = \`position: absolute; left: \${x}px; top: \${y}px\`;
      document.body.append(element);
      mount(component, element);
    }
    ${lines.join("\n")}`,
  );
}
