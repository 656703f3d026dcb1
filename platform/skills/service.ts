import { Hono } from "hono";
import { z } from "zod";
import type { SignedIn } from "../accounts/signed-in";
import type { Service } from "../platform";
import { jsonBody } from "../server/json-body";
import { CATALOG } from "./catalog";
import { SKILL_NAME, type SkillLibrary, type SkillVersion } from "./skill-library";

const PATH = "/me/skill-library";
const NO_SUCH_SKILL = { message: "No such skill", code: "skill_not_found" };

const newVersion = z.object({
  body: z.string().min(1).max(200_000),
  description: z.string().max(1000).optional(),
  note: z.string().max(500).optional(),
  base_version: z.int().min(0),
});

/** The service for the platform's skill catalogue and each user's skill library. */
export function openSkills(libraryOf: (userId: string) => SkillLibrary): Service {
  const api = new Hono<SignedIn>();

  api.get("/skills", (context) =>
    context.json({ skills: CATALOG.map(({ name, description }) => ({ name, description })) }),
  );

  api.get("/skills/:name", (context) => {
    const skill = CATALOG.find(({ name }) => name === context.req.param("name"));
    return skill ? context.json(skill) : context.json(NO_SUCH_SKILL, 404);
  });

  api.get(PATH, (context) =>
    context.json({ skills: libraryOf(context.var.user.userId).latest().map(describeVersion) }),
  );

  api.get(`${PATH}/:name`, (context) => {
    const versions = libraryOf(context.var.user.userId).versionsOf(context.req.param("name"));
    const wanted = context.req.query("version");
    const skill = wanted ? versions.find(({ version }) => version === Number(wanted)) : versions[0];
    if (!skill) return context.json(NO_SUCH_SKILL, 404);
    return context.json({
      ...describeVersion(skill),
      body: skill.body,
      versions: versions.map(({ version, savedBy, createdAt, note }) => ({
        version,
        saved_by: savedBy,
        created_at: createdAt,
        note,
      })),
    });
  });

  api.post(`${PATH}/:name`, jsonBody(newVersion), (context) => {
    const name = context.req.param("name");
    if (!SKILL_NAME.test(name)) return context.json({ message: "That name can't be used for a skill" }, 400);
    const library = libraryOf(context.var.user.userId);
    const { base_version: baseVersion, ...wanted } = context.req.valid("json");
    if (baseVersion !== (library.versionsOf(name)[0]?.version ?? 0)) {
      return context.json({ message: "The skill has a newer version. Open it and try again." }, 409);
    }
    return context.json(describeVersion(library.save({ ...wanted, name, savedBy: "user" })), 201);
  });

  api.delete(`${PATH}/:name`, (context) => {
    libraryOf(context.var.user.userId).remove(context.req.param("name"));
    return context.json({});
  });

  return { api };
}

function describeVersion({ name, version, description, savedBy, createdAt }: SkillVersion): object {
  return { name, version, description, saved_by: savedBy, updated_at: createdAt };
}
