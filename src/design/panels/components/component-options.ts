import type { ComponentOption, LayerUpdate } from "../../actions/components";

/** Commits a change of the frame that the section shows. */
export type ChangeLayer = (update: LayerUpdate, key?: string) => void;

export function componentOptionLabel({ name, board }: ComponentOption): string {
  return `${name} · ${board}`;
}

/**
 * Returns the options of a component menu, with preferred components first. Components that would contain themselves
 * are left out.
 */
export function componentSwapOptions(
  options: readonly ComponentOption[],
  preferred: readonly string[],
  current: string,
) {
  const entries = options
    .filter(({ ref, loops }) => !loops || ref === current)
    .toSorted((one, other) => Number(preferred.includes(other.ref)) - Number(preferred.includes(one.ref)))
    .map((option) => ({ value: option.ref, label: componentOptionLabel(option) }));
  const isMissing = current !== "" && !entries.some(({ value }) => value === current);
  return isMissing ? [{ value: current, label: "Missing component" }, ...entries] : entries;
}
