import type { MessageTable } from "../en";

export const settings = {} satisfies MessageTable;
