import meetingNotes from "./catalog/meeting-notes.md?raw";
import proofread from "./catalog/proofread.md?raw";
import webResearch from "./catalog/web-research.md?raw";
import { descriptionOf } from "./skill-text";

export interface CatalogSkill {
  readonly name: string;
  readonly description: string;
  readonly body: string;
}

/** The platform's own skills. They are available to every bot unless disabled. */
export const CATALOG: readonly CatalogSkill[] = Object.entries({
  "zendrel-meeting-notes": meetingNotes,
  "zendrel-proofread": proofread,
  "zendrel-web-research": webResearch,
}).map(([name, body]) => ({ name, body, description: descriptionOf(body) }));

export function grantedSkills(grant: "all" | "none" | readonly string[]): readonly CatalogSkill[] {
  return CATALOG.filter(({ name }) => grant === "all" || (grant !== "none" && grant.includes(name)));
}
