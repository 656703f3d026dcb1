import { positionalArguments, programOf, unquoted, type Words } from "./command-words";

const READ_ONLY_COMMANDS = new Set(
  (
    "cat less more head tail wc stat file du df ls tree find which type where whereis pwd echo printf printenv env ps " +
    "pgrep top grep rg ag ack fgrep egrep awk cut sort uniq tr diff cmp md5 shasum sha256sum jq yq column export " +
    "unset alias true false : sleep exit"
  ).split(" "),
);

const READ_ONLY_GIT = /^(?:status|log|diff|show|blame|branch|tag|ls-files|rev-parse|remote|describe|shortlog|reflog)$/;
const READ_ONLY_GITHUB = /^(?:pr (?:view|list|checks|diff)|(?:issue|run) (?:view|list))$/;

const GITHUB_FIELD = /^(?:-f|-F|--field|--raw-field)(?:=|$)/;
const SENDS_OR_SAVES =
  /^(?:-d|--data|-F|--form|-T|--upload-file|-o|--output|-O|--remote-name|--output-document|--post-data|--post-file)(?:=|$)|^--data-/;

/** The git and gh options that take a value. */
export const GIT_VALUES = ["-C", "-c"];
export const GITHUB_VALUES = ["-R", "--repo"];

/** Whether a command is known to have no side effects. Unknown commands are assumed to have some. */
export function isReadOnlyCommand(words: Words): boolean {
  const program = programOf(words);
  if (words.length === 0 || READ_ONLY_COMMANDS.has(program)) return true;
  const args = words.slice(1).map(unquoted);
  switch (program) {
    case "sed":
      return !args.some((word) => /^-[a-z]*i(?![a-z])|^--in-place/i.test(word));
    case "git": {
      const [action] = positionalArguments(args, GIT_VALUES);
      return !action || READ_ONLY_GIT.test(action);
    }
    case "gh": {
      const [subject, action] = positionalArguments(args, GITHUB_VALUES);
      if (subject === "api") return !hasWriteMethod(args) && !args.some((word) => GITHUB_FIELD.test(word));
      return !subject || READ_ONLY_GITHUB.test(`${subject} ${action}`);
    }
    case "curl":
    case "wget":
      return !hasWriteMethod(args) && !args.some((word) => SENDS_OR_SAVES.test(word));
    default:
      return false;
  }
}

function hasWriteMethod(words: Words): boolean {
  return /(?:^| )(?:-X[= ]?|--(?:request|method)[= ])(?:post|put|patch|delete)(?= |$)/i.test(words.join(" "));
}
