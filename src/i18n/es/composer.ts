import type { MessageTable } from "../en";

export const composer = {} satisfies MessageTable;
