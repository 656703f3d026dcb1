import { decodeUrlPart } from "../links/decode-url-part";
import { lastSegment } from "../values/last-segment";
import { blankQuotations } from "./code-regions";

/** A file in a bot's workspace to which its message links. */
export interface LinkedFile {
  readonly name: string;
  readonly path: string;
  /** `path`, or if that is a copy from another bot, the path of the original in that bot's workspace. */
  readonly originalPath: string;
  /** The path for a copy in another bot's workspace. No other file has it. */
  readonly copyPath: string;
}

const WORKSPACE = "/workspace/";
/** Matches the address of a Markdown link or image, unless it is a URL or an anchor. */
const LINK = /\]\((?!#|\/\/|[a-z][\w+.-]*:)([^\s()#]+)(?:[\s#][^()]*)?\)/gi;
/** Matches the folder of an earlier copy, which is being passed on. */
const RECEIVED = /^received\/\d+\//;
const MAX_FILES = 10;

let latestFolder = 0;

/** Finds the linked files. Links in code and block quotes do not count: they may come from a hostile file or page. */
export function linkedFiles(message: string): readonly LinkedFile[] {
  const paths = Array.from(blankQuotations(message).matchAll(LINK), ([, address = ""]) => {
    const path = decodeUrlPart(address) ?? address;
    return path.startsWith("/") ? path : WORKSPACE + path.replace(/^\.\//, "");
  });
  const isFile = (path: string) => path.startsWith(WORKSPACE) && !/\/$|\/\.\.\/|["\p{Cc}]/u.test(path);
  latestFolder = Math.max(Date.now(), latestFolder + 1);
  const folder = `${WORKSPACE}received/${latestFolder}/`;
  return [...new Set(paths)]
    .filter(isFile)
    .slice(-MAX_FILES)
    .map((path) => {
      const original = path.slice(WORKSPACE.length).replace(RECEIVED, "");
      return { name: lastSegment(path), path, originalPath: WORKSPACE + original, copyPath: folder + original };
    });
}

/**
 * Joins the messages of each bot. The one that wrote last comes last: of two files of the same name, the later one is
 * the one that the user means.
 */
export function textsByBot(
  messages: readonly { readonly botId?: string | undefined; readonly text: string }[],
): ReadonlyMap<string, string> {
  const texts = new Map<string, string>();
  for (const { botId, text } of messages) {
    if (botId === undefined) continue;
    const earlier = texts.get(botId) ?? "";
    texts.delete(botId);
    texts.set(botId, `${earlier}\n\n${text}`);
  }
  return texts;
}
