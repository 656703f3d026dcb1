import type { MessageTable } from "../en";

export const meeting = {} satisfies MessageTable;
