import type { Grant } from "../bots/agent";

/**
 * Grants every skill except those in `except`, including skills that join the catalogue later. The platform stores only
 * a list of names, so this intent is kept in the bot's preferences. `known` is the catalogue when the intent was last
 * applied.
 */
interface SkillsIntent {
  readonly except: string[];
  readonly known: string[];
}

export interface SkillState {
  readonly grant: Grant;
  readonly catalog: readonly string[];
  readonly intent: SkillsIntent | undefined;
}

export interface GrantChange {
  /** The new grant; missing if the stored one stays unchanged. */
  readonly grant?: Grant;
  readonly intent?: SkillsIntent;
}

export function toggleSkillGrant({ grant, catalog, intent }: SkillState, name: string, isOn: boolean): GrantChange {
  const known = [...catalog];
  if (grant === "all")
    return isOn ? {} : { grant: withToggledName(catalog, name, false), intent: { except: [name], known } };
  if (!intent) return { grant: withToggledName(grant, name, isOn) };
  const granted = withToggledName([...grant, ...newSkills(catalog, intent)], name, isOn);
  const except = withToggledName(intent.except, name, !isOn);
  if (except.length === 0 && catalog.every((skill) => granted.includes(skill))) return { grant: "all" };
  return { grant: granted, intent: { except, known } };
}

/** Grants the skills that joined the catalogue since the intent was last applied. */
export function reconcileSkillGrant({ grant, catalog, intent }: SkillState): GrantChange {
  if (!intent || grant === "all") return {};
  const added = newSkills(catalog, intent);
  if (added.length === 0) return { intent: { ...intent, known: [...new Set([...intent.known, ...catalog])] } };
  return { grant: [...new Set([...grant, ...added])], intent: { ...intent, known: [...catalog] } };
}

function newSkills(catalog: readonly string[], { known, except }: SkillsIntent): string[] {
  return catalog.filter((name) => !known.includes(name) && !except.includes(name));
}

function withToggledName(names: readonly string[], name: string, isOn: boolean): string[] {
  return [...new Set(isOn ? [...names, name] : names.filter((other) => other !== name))];
}
