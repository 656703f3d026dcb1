import type { MessageTable } from "../en";

export const folder = {} satisfies MessageTable;
