import type { App } from "./apps";
import type { Connections } from "./connections";

export const LABEL_LENGTH_MAX = 64;

/**
 * Returns why a new account cannot have this label, or undefined if it can. Labels must be unique, because bots use
 * them to tell the accounts of an app apart.
 */
export function labelProblem(
  connections: Connections,
  projectId: string,
  { slug, name }: App,
  label: string,
): string | undefined {
  if (!label) return "Enter a label for the account, such as work or personal.";
  if (label.length > LABEL_LENGTH_MAX) return `A label has at most ${LABEL_LENGTH_MAX} characters.`;
  if (!connections.find(projectId, slug, label)) return undefined;
  return `This bot already has the ${name} account “${label}”. Choose another label.`;
}
