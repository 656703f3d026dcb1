import type { MessageTable } from "../en";

export const window = {} satisfies MessageTable;
