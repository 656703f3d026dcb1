import type { Configuration } from "@/lib/records/config";
import { editionHasFeature } from "./edition";

/** Whether this workspace manages other workspaces and the user may see them. */
export function fleetAvailable(config: Pick<Configuration, "edition" | "fleet">): boolean {
  return editionHasFeature(config, "admin") && config.fleet?.available === true;
}
