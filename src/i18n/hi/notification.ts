import type { MessageTable } from "../en";

export const notification = {
  "notification.finished": "{name} का काम पूरा हुआ",
  "notification.question": "{name} का एक सवाल है",
  "notification.failed": "{name} के काम में गड़बड़ी हुई",
  "notification.stopped": "{name} को रोका गया",
  "notification.steered": "{name} को दूसरे डिवाइस से निर्देश मिला",
} satisfies MessageTable;
