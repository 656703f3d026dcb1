import type { Configuration } from "@/lib/records/config";

/** Whether this workspace manages other workspaces and the user may see them. */
export function fleetAvailable({ edition, fleet }: Pick<Configuration, "edition" | "fleet">): boolean {
  return edition.features.includes("admin") && fleet?.available === true;
}
