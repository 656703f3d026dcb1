import { linkedPath } from "../links/linked-path";
import { encloseSpacedPaths } from "../links/spaced-paths";
import { lastSegment } from "../values/last-segment";
import { blankQuotations } from "./code-regions";

/** A file in a bot's workspace to which its message links. */
export interface LinkedFile {
  readonly name: string;
  readonly path: string;
  /** The path for a copy in another bot's workspace. No other file has it. */
  readonly copyPath: string;
}

const WORKSPACE = "/workspace/";
/**
 * Matches the target of a Markdown link or image, unless it is a URL or an anchor. In "app.ts:42", the colon does not
 * end a URL scheme. A target that contains spaces is in angle brackets.
 */
const LINK =
  /\]\((?!<?(?:#|\/\/|[a-z][\w+-]*:|[a-z][\w+.-]*:\D))(?:<([^<>\n]+)>|((?:[^\s()<]|\([^\s()]*\))+))(?:\s[^()]*)?\)/gi;
/** Matches the folder of a copy that a bot has received. */
const RECEIVED = /^\/workspace\/received\/\d+\//;
const MAX_FILES = 10;

/**
 * The name of the last folder for copies: the current time in milliseconds, or the next number if that name is taken.
 */
let lastFolder = 0;

/**
 * Returns the workspace files that a message links to, and those in `attached`. Ignores links in code and block quotes,
 * because that text may come from an untrusted file or web page.
 */
export function linkedFiles(
  message: string,
  attached: readonly Pick<LinkedFile, "name" | "path">[] = [],
): readonly LinkedFile[] {
  const links = encloseSpacedPaths(blankQuotations(message)).matchAll(LINK);
  const paths = Array.from(links, ([, bracketed, address = bracketed ?? ""]) => {
    const path = linkedPath(address);
    return path.startsWith("/") ? path : WORKSPACE + path.replace(/^\.\//, "");
  });
  const isFile = (path: string) => path.startsWith(WORKSPACE) && !/\/$|\/\.\.\/|["\p{Cc}]/u.test(path);
  lastFolder = Math.max(Date.now(), lastFolder + 1);
  const folder = `${WORKSPACE}received/${lastFolder}/`;
  const names = new Map(paths.map((path) => [path, lastSegment(path)]));
  for (const { path, name } of attached) names.set(path, name);
  const files = [...names].filter(([path]) => isFile(path)).slice(0, MAX_FILES);
  return files.map(([path, name], index) => {
    const original = originalPath(path);
    // A bot may link to its own file and to copies of other bots' files with the same name.
    const isTaken = files.slice(0, index).some(([other]) => originalPath(other) === original);
    return { name, path, copyPath: folder + (isTaken ? path : original).slice(WORKSPACE.length) };
  });
}

/** The path that a file had on the computer of the bot that made it, if this one is a copy. */
export function originalPath(path: string): string {
  return path.replace(RECEIVED, WORKSPACE);
}
