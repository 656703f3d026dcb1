import type { MessageTable } from "../en";

export const announcer = {} satisfies MessageTable;
