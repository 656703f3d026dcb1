import type { MessageTable } from "../en";

export const presence = {
  "presence.failed": "पिछला रन विफल",
  "presence.ready": "तैयार",
} satisfies MessageTable;
