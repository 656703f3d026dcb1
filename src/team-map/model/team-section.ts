import type { Bot } from "@/lib/records/bot";

/** One team of the map, with its visible bots. */
export interface TeamSection {
  /** The team's name; "" for the default team. */
  readonly key: string;
  readonly name: string;
  readonly chiefs: readonly Bot[];
  readonly members: readonly Bot[];
}
