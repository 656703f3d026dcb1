import { z } from "zod";
import type { OpenCollection } from "../records/collection";
import { descriptionOf } from "./skill-text";

export const SKILL_NAME = /^[a-z0-9][a-z0-9-]{0,63}$/;

const versionSchema = z.object({
  userId: z.string(),
  name: z.string(),
  version: z.number(),
  body: z.string(),
  description: z.string(),
  note: z.string(),
  savedBy: z.enum(["user", "agent"]),
  createdAt: z.string(),
});

export type SkillVersion = z.infer<typeof versionSchema>;

type NewVersion = Pick<SkillVersion, "name" | "body" | "savedBy"> & Partial<Pick<SkillVersion, "description" | "note">>;

/** The saved skills of one user. Saving a skill adds a new version instead of overwriting it. */
export interface SkillLibrary {
  /** Returns the latest version of each skill, sorted by name. */
  latest(): SkillVersion[];
  /** Returns all versions of a skill, newest first; empty for an unknown skill. */
  versionsOf(name: string): SkillVersion[];
  save(wanted: NewVersion): SkillVersion;
  remove(name: string): void;
}

export function openSkillLibraries(records: OpenCollection): (userId: string) => SkillLibrary {
  const versions = records("skill-library", versionSchema);
  return (userId) => {
    const ownSkills = () => versions.values().filter((skill) => skill.userId === userId);
    const versionsOf = (name: string) =>
      ownSkills()
        .filter((skill) => skill.name === name)
        .reverse();
    return {
      versionsOf,
      latest: () =>
        [...new Map(ownSkills().map((skill) => [skill.name, skill])).values()].sort((one, other) =>
          one.name.localeCompare(other.name),
        ),
      save({ name, body, savedBy, description = descriptionOf(body), note = "" }) {
        const version = versionsOf(name).length + 1;
        const skill = { userId, name, version, body, description, note, savedBy, createdAt: new Date().toISOString() };
        versions.put(`${userId}/${name}/${version}`, skill);
        return skill;
      },
      remove: (name) => versions.purge((_, skill) => skill.userId === userId && skill.name === name),
    };
  };
}
