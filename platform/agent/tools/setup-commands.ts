import { z } from "zod";
import { sha256 } from "../../records/sha256";
import { SKILL_NAME } from "../../skills/skill-library";
import type { AgentSettings, Profile } from "../settings";
import { shellWord } from "./paths";
import type { ToolResult } from "./tool";

const name = z.string().regex(SKILL_NAME);
const skill = z.object({ name, body: z.string().min(1) });
const profile = z.object({ blurb: z.string(), instructions: z.string() });

const slug = z.object({ slug: z.string() });
const routine = z.object({
  name: z.string().min(1).max(200),
  prompt: z.string().optional(),
  cron: z.string().optional(),
  inMinutes: z.number().int().min(1).max(1_000_000).optional(),
});

type Run = (input: unknown, settings: AgentSettings) => ToolResult | Promise<ToolResult>;

type SetupCommand =
  "profile set" | "skills add" | "skills save" | "skills delete" | "routines create" | "routines delete";

/**
 * The commands with which a bot changes its own setup. `metadata.undo` contains the command that reverses the change,
 * and `metadata.undoDeletes` the SHA-256 digests of the files that it deletes or replaces, by path.
 */
const COMMANDS: Readonly<Record<SetupCommand, Run>> = {
  "profile set"(input, settings) {
    const { replaces, ...wanted } = profile.extend({ replaces: z.string().optional() }).parse(input);
    // The user may have edited the instructions while the command waited for permission, or since the change that it
    // reverses.
    if (replaces !== undefined && replaces !== profileDigest(settings)) {
      throw new Error("The blurb or the instructions have changed since, so they were left unchanged");
    }
    const before = settings.changeProfile(wanted);
    const undo = setupCommand("profile set", { ...before, replaces: profileDigest(wanted) });
    return { output: "Saved the blurb and the instructions.", metadata: { undo } };
  },
  async "skills add"(input, { installItem }) {
    const { item } = z.object({ item: z.string() }).parse(input);
    const { changedFiles, previousFiles, ...installed } = await installItem(item);
    const paths = Object.keys(changedFiles);
    const undo = paths
      .map((path) => {
        const previous = previousFiles[path];
        // With -f, the command succeeds even if the user has already deleted the file.
        return previous ? `mv -f ${shellWord(previous)} ${shellWord(path)}` : `rm -f ${shellWord(path)}`;
      })
      .join(" && ");
    const undoDeletes = Object.fromEntries(
      Object.entries(changedFiles).map(([path, content]) => [path, sha256(content)]),
    );
    return {
      output: installed.files.map((path) => `Wrote ${path}`).join("\n"),
      metadata: { ...installed, ...(paths.length > 0 && { undo, undoDeletes }) },
    };
  },
  "skills save"(input, { skillLibrary }) {
    const { name, body } = skill.parse(input);
    const [before] = skillLibrary.versionsOf(name);
    const { version } = skillLibrary.save({ name, body, savedBy: "agent" });
    const undo = before
      ? setupCommand("skills save", { name, body: before.body })
      : setupCommand("skills delete", { name, version });
    return { output: `Saved ${name} v${version} in the skill library.`, metadata: { version, undo } };
  },
  "skills delete"(input, { skillLibrary }) {
    const { name: wanted, version } = z.object({ name, version: z.number().optional() }).parse(input);
    const versions = skillLibrary.versionsOf(wanted);
    if (version !== undefined && versions[0] && versions[0].version !== version) {
      throw new Error(`${wanted} has newer versions, so it stays in the skill library`);
    }
    // Never delete skills that the user has saved: approval rules may let the bot run this command without asking.
    if (versions.some(({ savedBy }) => savedBy !== "agent")) {
      throw new Error(`Only you can remove ${wanted} from your library`);
    }
    skillLibrary.remove(wanted);
    return { output: `Removed ${wanted} from the skill library.` };
  },
  "routines create"(input, { routines }) {
    const { slug, address } = routines.create(routine.parse(input));
    const undo = setupCommand("routines delete", { slug });
    return { output: address ? `Created ${slug} at ${address}` : `Created ${slug}.`, metadata: { address, undo } };
  },
  "routines delete"(input, { routines }) {
    const wanted = slug.parse(input).slug;
    routines.remove(wanted);
    return { output: `Deleted ${wanted}.` };
  },
};

/**
 * Formats a setup command. Escapes shell operators inside the JSON, so that approval rules treat it as one plain
 * command.
 */
export function setupCommand(command: SetupCommand, input: object): string {
  const json = JSON.stringify(input).replace(
    /['`$;&|<>()]/g,
    (mark) => `\\u${mark.charCodeAt(0).toString(16).padStart(4, "0")}`,
  );
  return `orvane ${command} '${json}'`;
}

/** Identifies a profile, for the `replaces` field of "profile set". */
export function profileDigest({ blurb, instructions }: Profile): string {
  return sha256(JSON.stringify([blurb, instructions]));
}

/** Runs a setup command, given the arguments of the platform's CLI. Returns undefined for other commands. */
export function runSetupCommand(args: string, settings: AgentSettings): ReturnType<Run> | undefined {
  const [, command, json = ""] = /^(\w+ \w+) '(.*)'$/s.exec(args) ?? [];
  const run = Object.entries(COMMANDS).find(([known]) => known === command)?.[1];
  return run?.(JSON.parse(json), settings);
}
