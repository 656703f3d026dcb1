import type { Configuration } from "@/lib/records/config";

/** Whether bots may draft skills for the user's review; on by default. */
export function skillAuthoringEnabled(config: Configuration | null): boolean {
  return config?.features.skillAuthoring !== false;
}
