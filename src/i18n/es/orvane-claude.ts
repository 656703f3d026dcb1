import type { MessageTable } from "../en";

export const orvaneClaude = {} satisfies MessageTable;
