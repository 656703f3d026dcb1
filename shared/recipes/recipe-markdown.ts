import { isScalar, type ParsedNode, parse } from "yaml";
import { isRecord } from "../values/is-record";

/** The maximum size of a recipe, in UTF-8 bytes. */
export const RECIPE_MAX_BYTES = 512 * 1024;

const FORMAT_VERSION = 1;
const MAX_KEY_COMPARISONS = 1_000_000;

type Problem = "tooLarge" | "noFrontMatter" | "invalidYaml" | "notMapping" | "unknownVersion";

const FRONT_MATTER = /^\uFEFF?---\r?\n([\s\S]*?)\r?\n---(?:\r?\n|$)/;

/**
 * Returns the recipe in the front matter of a `recipe.md`, not yet validated. The text below the front matter is meant
 * for people and ignored. Throws an error that describes the first problem.
 */
export function readRecipeMarkdown(
  text: string,
  refusals: Readonly<Record<Problem, string>>,
): Readonly<Record<string, unknown>> {
  if (isRecipeTooLarge(text)) throw new Error(refusals.tooLarge);
  const yaml = FRONT_MATTER.exec(text)?.[1];
  if (yaml === undefined) throw new Error(refusals.noFrontMatter);
  const content = parseYaml(yaml, refusals.invalidYaml);
  if (!isRecord(content)) throw new Error(refusals.notMapping);
  const { tessary: version, ...recipe } = content;
  if (version !== FORMAT_VERSION) throw new Error(refusals.unknownVersion);
  return recipe;
}

function isRecipeTooLarge(text: string): boolean {
  return text.length > RECIPE_MAX_BYTES || new TextEncoder().encode(text).length > RECIPE_MAX_BYTES;
}

/**
 * Parses YAML with two limits against malicious files. The parser's own limit on aliases stays on, because nested
 * aliases could expand to gigabytes. The number of keys in a mapping is limited too: the parser compares each key with
 * all earlier ones, which could take half a minute.
 */
function parseYaml(yaml: string, refusal: string): unknown {
  let comparisons = 0;
  const uniqueKeys = (a: ParsedNode, b: ParsedNode) => {
    if (++comparisons > MAX_KEY_COMPARISONS) throw new Error("too many keys");
    return isScalar(a) && isScalar(b) && a.value === b.value;
  };
  try {
    return parse(yaml, { logLevel: "error", uniqueKeys });
  } catch {
    throw new Error(refusal);
  }
}
