/** The team that a bot's or group's `section` names; "" is the unnamed one. */
export function teamOf(section: string | undefined): string {
  return section?.trim() ?? "";
}

export function teamLabel(team: string): string {
  return team || "General";
}
