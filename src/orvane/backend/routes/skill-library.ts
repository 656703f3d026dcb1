import { ignored } from "@shared/errors/ignored";
import { statusOf } from "@shared/errors/status";
import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";
import type { SessionHandle } from "@/orvane/sdk/session/session-handle";
import { cloudApi } from "../platform/cloud-api";
import { optionalText } from "../platform/lenient-fields";
import { undefinedIfNotFound } from "../platform/not-found";
import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerGet, registerPost } from "../router/router";
import { loadBot } from "../runtime/bots/load-bots";
import { requestComputer } from "../runtime/turns/computer/request-computer";

const SKILL_NAME_PATTERN = /^[a-z0-9][a-z0-9-]{0,63}$/;
const SKILLS_ROOT = "/workspace/.zendrel/opencode/skills";
const NOTE_LENGTH_MAX = 500;

const installedSchema = z.object({ version: z.number() });
const skillSchema = z.object({ body: z.string(), version: z.number(), description: optionalText });

/** Routes for the user's library of versioned skills, and for installing one on a bot. */
export function registerSkillLibraryRoutes(): void {
  registerGet("/api/skill-library", async () => {
    const library = await cloudApi.get("/me/skill-library").catch((error: unknown) => {
      if (statusOf(error) !== 404 && statusOf(error) !== 503) throw error;
      return { skills: [], unavailable: true };
    });
    return jsonResponse(library);
  });

  registerGet("/api/skill-library/:name", async ({ params, url }) =>
    jsonResponse(await cloudApi.get(skillLibraryPath(params.name, url.searchParams.get("version")))),
  );

  registerPost("/api/bots/:id/skill-library/:name/install", async ({ params: { id, name }, body }) => {
    const { version: wanted } = await body();
    const path = skillLibraryPath(name, typeof wanted === "number" ? wanted : null);
    const bot = await loadBot(id);
    const threadId = bot.activeThreadId;
    if (!threadId) {
      throw new HttpError("Send this bot a message first — its computer is created with the first chat.", 409);
    }
    const { body: text, version } = await readSkill(path);
    const skillFile = new Blob([fileText(text)], { type: "text/markdown" });
    const versionFile = new Blob([`${JSON.stringify({ version }, null, 2)}\n`], { type: "application/json" });
    const keptPrevious = await requestComputer(bot, threadId, async ({ filesWithoutWaking: files }) => {
      const kept = await keepEditedSkill(files, name, fileText(text));
      await files.write(`${SKILLS_ROOT}/${name}/SKILL.md`, skillFile);
      await files.write(`${SKILLS_ROOT}/${name}/.library.json`, versionFile);
      return kept;
    });
    return jsonResponse({ name, version, keptPrevious });
  });

  registerPost("/api/skill-library/:name", async ({ params, body, attempt }) => {
    if (!SKILL_NAME_PATTERN.test(params.name)) {
      throw new HttpError("Skill names are lowercase letters, digits and dashes");
    }
    const { body: text, note } = await body();
    if (typeof text !== "string" || !text.trim()) throw new HttpError("The skill has no text");
    const path = skillLibraryPath(params.name);
    const current = await undefinedIfNotFound(readSkill(path));
    const saveSkill = () =>
      cloudApi.post<unknown>(path, {
        body: text,
        ...(typeof note === "string" && { note: note.slice(0, NOTE_LENGTH_MAX) }),
        base_version: current?.version ?? 0,
      });
    return jsonResponse(
      await attempt.create("version", saveSkill, async () => (current?.body === text ? current : undefined)),
    );
  });

  registerPost("/api/skill-library/:name/restore", async ({ params, body, attempt }) => {
    const path = skillLibraryPath(params.name);
    const { version } = await body();
    if (typeof version !== "number" || version < 1) throw new HttpError("Pick a version to restore");
    const [old, latest] = await Promise.all([readSkill(skillLibraryPath(params.name, version)), readSkill(path)]);
    const restored = { body: old.body, description: old.description, note: `Restored v${version}` };
    const restoreVersion = () => cloudApi.post<unknown>(path, { ...restored, base_version: latest.version });
    return jsonResponse(
      await attempt.create("version", restoreVersion, async () => (latest.body === old.body ? latest : undefined)),
    );
  });

  registerDelete("/api/skill-library/:name", async ({ params }) =>
    jsonResponse(await undefinedIfNotFound(cloudApi.delete(skillLibraryPath(params.name)))),
  );
}

function fileText(text: string): string {
  return text.endsWith("\n") ? text : `${text}\n`;
}

/**
 * Copies the installed skill to a new file beside it if it was edited on the computer, because the library lacks that
 * text. Returns the file's name.
 */
async function keepEditedSkill(
  files: SessionHandle["files"],
  name: string,
  replacement: string,
): Promise<string | undefined> {
  const folder = `${SKILLS_ROOT}/${name}`;
  // Create the folder first: listing a missing one responds with 404, which browsers log as an error.
  await files.mkdir(folder).catch(ignored("it usually exists, and otherwise the listing fails"));
  const entries = await files.list(folder);
  const hasFile = (file: string) => entries.some((entry) => entry.name === file);
  const readInstalled = async (file: string) => (hasFile(file) ? (await files.read(`${folder}/${file}`)).content : "");
  const text = await readInstalled("SKILL.md");
  if (text === "" || text === replacement) return undefined;
  const { data } = installedSchema.safeParse(tryParseJson(await readInstalled(".library.json")));
  const original = data && (await undefinedIfNotFound(readSkill(skillLibraryPath(name, data.version))));
  if (original && fileText(original.body) === text) return undefined;
  let copy = "SKILL.previous.md";
  for (let number = 2; hasFile(copy); number++) copy = `SKILL.previous-${number}.md`;
  await files.write(`${folder}/${copy}`, new Blob([text], { type: "text/markdown" }));
  return copy;
}

/**
 * The platform's API path of a skill. Throws a 404 for an invalid name, which could otherwise change this path or a
 * path on the computer.
 */
function skillLibraryPath(name: string, version?: string | number | null): string {
  if (!SKILL_NAME_PATTERN.test(name)) throw new HttpError("No such skill", 404);
  return `/me/skill-library/${name}${version ? `?version=${encodeURIComponent(version)}` : ""}`;
}

async function readSkill(path: string): Promise<z.infer<typeof skillSchema>> {
  const skill = skillSchema.safeParse(await cloudApi.get(path)).data;
  if (!skill) throw new HttpError("Orvane answered without the skill", 502);
  return skill;
}
