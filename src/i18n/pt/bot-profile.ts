import type { MessageTable } from "../en";

export const botProfile = {} satisfies MessageTable;
