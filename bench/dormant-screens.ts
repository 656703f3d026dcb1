import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { startApp } from "../e2e/app";
import { closeSettings, openSettings } from "../e2e/app-settings";
import { openBotSettings } from "../e2e/bot-settings";
import type { Benchmark } from "./benchmark";

const BUILT_SCRIPTS = "dist/page/assets";

/** Strings that identify the code of the gallery's server, and of screens without a control in the app. */
const DORMANT_CODE = [
  "The scripted server",
  "data-engine-card",
  "data-engine-update-notice",
  "data-codex-device-sign-in",
  "data-claude-sign-in",
  "boxToken",
  "fishAudioKey",
  "Remote agent settings",
  "Off means no screen",
  "Save team access",
  "companion-account:request-code",
  "Connect hosted workspace",
  "data-mcp-toggle",
  "No native protocol messages recorded", // Inspector.
  "Project folder to scout",
  "data-arrange-team",
  "data-custom-domain-settings",
  "server sent an answer that this page cannot read", // Workspace backups.
  "BACK UP THIS WORKSPACE DAILY",
  "inputPerMillion",
  "cua/workspace",
  "pair?email=",
  "Organization logo",
];

export const benchmarks: readonly Benchmark[] = [
  {
    name: "dormant screens: their share of the scripts that the app loads, with its settings and the model picker open",
    limit: 0,
    async measure() {
      const codes = await loadedScripts();
      const built = builtScripts();
      const unknown = DORMANT_CODE.filter((text) => !built.some((code) => code.includes(text)));
      if (unknown.length > 0) throw new Error(`No built script contains ${unknown.join(", ")}`);
      const dormant = codes.filter((code) => DORMANT_CODE.some((text) => code.includes(text)));
      return sizeOf(dormant) / sizeOf(codes);
    },
  },
];

/**
 * Signs in, opens both settings screens and the model picker, and returns the code of all scripts loaded until then.
 */
async function loadedScripts(): Promise<readonly string[]> {
  const app = await startApp();
  try {
    const urls = new Set<string>();
    app.context.on("request", (request) => request.resourceType() === "script" && urls.add(request.url()));
    const page = await app.signIn();
    const settings = await openSettings(page);
    const sections = settings.getByRole("navigation").getByRole("button");
    await sections.first().waitFor();
    for (const section of await sections.all()) await section.click();
    await closeSettings(page);
    await page.locator("[data-sidebar-bot-row]").first().click();
    await openBotSettings(page, "Model");
    await page.locator('header [data-tour="model"]').click();
    await page.getByRole("dialog", { name: "Choose model" }).getByRole("menuitemradio").first().waitFor();
    return await Promise.all(Array.from(urls, async (url) => (await fetch(url)).text()));
  } finally {
    await app.stop();
  }
}

function builtScripts(): readonly string[] {
  const names = readdirSync(BUILT_SCRIPTS).filter((name) => name.endsWith(".js"));
  return names.map((name) => readFileSync(join(BUILT_SCRIPTS, name), "utf8"));
}

function sizeOf(codes: readonly string[]): number {
  return codes.reduce((size, code) => size + code.length, 0);
}
