import type { MessageTable } from "../en";

export const statusStrip = {
  "statusStrip.aria": "व्यस्त बॉट",
  "statusStrip.needsOne": "{count} को आपकी ज़रूरत है",
  "statusStrip.needsMany": "{count} को आपकी ज़रूरत है",
  "statusStrip.working": "{count} काम पर",
} satisfies MessageTable;
