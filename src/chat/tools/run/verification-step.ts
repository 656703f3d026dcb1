import {
  commandsIn,
  lastSegment,
  positionalArguments,
  programOf,
  RUNNER_WORDS,
  stripCommandWrappers,
  unquoted,
  type Words,
} from "./command-words";
import { GIT_VALUES, GITHUB_VALUES, isReadOnlyCommand } from "./read-only-command";

/** The classification of a command that verified or changed something. */
export interface CommandStep {
  readonly label: string;
  /** Whether the command ran one of the project's control scripts (see `CONTROL_SCRIPT`). */
  readonly verified: boolean;
  readonly dryRun: boolean;
}

const CONTROL_SCRIPT = /^control:[\w-]+$|(?:^|\/)control-[\w-]+\.(?:[cm]?js|ts)$/;

/**
 * Classifies a command line. A control script takes priority over the other commands in it. Returns undefined if all of
 * them are read-only.
 */
export function verificationStepOf(text: string): CommandStep | undefined {
  const commands = commandsIn(text);
  for (const words of commands) {
    const [script = "", ...args] = stripCommandWrappers(words, true).map(unquoted);
    if (CONTROL_SCRIPT.test(script)) {
      const label = subcommandOf(args) ?? lastSegment(script);
      return { label, verified: true, dryRun: isDryRun(words) };
    }
  }
  const changing = commands.find((words) => !isReadOnlyCommand(stripCommandWrappers(words, true)));
  if (!changing) return undefined;
  return { label: commandLabel(stripCommandWrappers(changing)), verified: false, dryRun: isDryRun(changing) };
}

function isDryRun(words: Words): boolean {
  return words.some((word) => /^--dry-run(?:=|$)/.test(word));
}

/** The first positional argument, assuming that every long option except --dry-run takes a value. */
function subcommandOf(words: Words): string | undefined {
  const valued = words.filter((word) => /^--[^=]+$/.test(word) && word !== "--dry-run");
  return positionalArguments(words, valued)[0];
}

/** Programs whose label includes the subcommand ("git push"), with their options that take a value. */
const WITH_ACTION: ReadonlyMap<string, readonly string[]> = new Map([
  ["git", GIT_VALUES],
  ["gh", GITHUB_VALUES],
  ["npm", []],
  ["pnpm", []],
  ["docker", []],
  ["kubectl", []],
]);

function commandLabel(words: Words): string {
  const program = programOf(words);
  const valued = WITH_ACTION.get(program);
  if (!valued) return program;
  const isRunner = program === "npm" || program === "pnpm";
  const args = words.slice(1).filter((word) => !isRunner || !RUNNER_WORDS.includes(word));
  return [program, positionalArguments(args, valued)[0]].filter(Boolean).join(" ");
}
