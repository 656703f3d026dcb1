import type { MessageTable } from "../en";

export const orvaneClaude = {
  "orvaneClaude.signInOnWeb":
    "Підписка Claude: увійдіть у Claude для цієї сесії на сайті, щоб користуватися тут своїми моделями Claude.",
} satisfies MessageTable;
