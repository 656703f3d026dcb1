import type { AppState } from "@/store";
import { readSectionKeys, SECTION_ORDER } from "./section-keys";
import { sidebarContents } from "./sidebar-contents";
import { applyStoredOrder } from "./stored-order";

/** The bots from the top of the list to its end. Folding a section changes nobody's place. */
export function listedBotIds({ bots, groups, sections: teams }: AppState): readonly string[] {
  const { chiefId, sections } = sidebarContents({ bots, groups, teams });
  const keys = applyStoredOrder(
    sections.map(({ key }) => key),
    readSectionKeys(SECTION_ORDER),
  );
  const ids = sections
    .toSorted((one, other) => keys.indexOf(one.key) - keys.indexOf(other.key))
    .flatMap(({ chiefIds, botIds }) => [...chiefIds, ...botIds]);
  return chiefId ? [chiefId, ...ids] : ids;
}
