const FRONT_MATTER = /^---\r?\n(.*?)\r?\n---[ \t]*(?:\r?\n|$)/s;
const DESCRIPTION_LENGTH_MAX = 200;

export function withoutFrontMatter(body: string): string {
  return body.replace(FRONT_MATTER, "").trim();
}

/** Returns the `description` from the front matter, or else the first line of the text. */
export function descriptionOf(body: string): string {
  const declared = /^description:[ \t]*(["']?)(\S.*?)\1\r?$/m.exec(FRONT_MATTER.exec(body)?.[1] ?? "")?.[2];
  const [firstLine = ""] = withoutFrontMatter(body).split("\n", 1);
  return (declared ?? firstLine.replace(/^#+\s*/, "")).trim().slice(0, DESCRIPTION_LENGTH_MAX);
}
