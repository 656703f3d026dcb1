import type { ProviderEntry } from "@shared/code/daemon-protocol";

/** Modes that change files without asking, in order of preference. */
const EDIT_MODES = ["acceptEdits", "auto", "build", "write"];
/** Modes that never ask. */
const UNATTENDED = /bypass|full-access|allow-all|yolo|danger/i;

type Engine = Pick<ProviderEntry, "modes" | "defaultModeId">;

export function isUnattended(modeId: string): boolean {
  return UNATTENDED.test(modeId);
}

export function pickEditMode({ modes, defaultModeId }: Engine): string | undefined {
  const ids = modes.map(({ id }) => id).filter((id) => !isUnattended(id));
  const preferred = EDIT_MODES.find((id) => ids.includes(id));
  if (preferred) return preferred;
  return defaultModeId && !isUnattended(defaultModeId) ? defaultModeId : ids[0];
}

export function pickDesignMode(engine: Engine, auto: boolean): string | undefined {
  return (auto ? pickAutoMode(engine) : undefined) ?? pickEditMode(engine);
}

/** The mode to switch a chat to after a turn in `auto`; undefined if the turn did not run unattended. */
export function modeAfterTurn(engine: Engine, auto: boolean): string | undefined {
  return auto && pickAutoMode(engine) ? pickEditMode(engine) : undefined;
}

function pickAutoMode({ modes }: Engine): string | undefined {
  return modes.find(({ id }) => isUnattended(id))?.id;
}
