import { decodeUrlPart } from "../links/decode-url-part";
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
/** Matches the address of a Markdown link or image, unless it is a URL or an anchor. */
const LINK = /\]\((?!#|\/\/|[a-z][\w+.-]*:)([^\s()#]+)(?:[\s#][^()]*)?\)/gi;
/** Matches the folder of an earlier copy, which is being passed on. */
const RECEIVED = /^received\/\d+\//;
const MAX_FILES = 10;

/** Finds the linked files. Links in code and block quotes do not count: they may come from a hostile file or page. */
export function linkedFiles(message: string): readonly LinkedFile[] {
  const paths = Array.from(blankQuotations(message).matchAll(LINK), ([, address = ""]) => {
    const path = decodeUrlPart(address) ?? address;
    return path.startsWith("/") ? path : WORKSPACE + path.replace(/^\.\//, "");
  });
  const isFile = (path: string) => path.startsWith(WORKSPACE) && !/\/$|\/\.\.\/|["\p{Cc}]/u.test(path);
  const folder = `${WORKSPACE}received/${Date.now()}/`;
  return [...new Set(paths)]
    .filter(isFile)
    .slice(0, MAX_FILES)
    .map((path) => ({
      name: lastSegment(path),
      path,
      copyPath: folder + path.slice(WORKSPACE.length).replace(RECEIVED, ""),
    }));
}
