import type { AvatarBot } from "@/mascot/bot-avatar";

export const SAMPLE_BOTS = [
  { name: "Ledger", color: "green", mascotBody: "squircle" },
  { name: "Scout", color: "orange", mascotBody: "drop" },
  { name: "Forge", color: "blue", mascotBody: "hexagon" },
  { name: "Post", color: "purple", mascotBody: "cursor" },
  { name: "Harbour", color: "teal", mascotBody: "shield" },
] as const satisfies readonly AvatarBot[];
