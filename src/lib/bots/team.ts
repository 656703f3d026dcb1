/** The team that a bot or group belongs to, from its `section` field; "" is the unnamed team. */
export function teamOf(section: string | undefined): string {
  return section?.trim() ?? "";
}

export function teamLabel(team: string): string {
  return team || "General";
}
