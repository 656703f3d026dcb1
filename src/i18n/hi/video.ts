import type { MessageTable } from "../en";

export const video = {} satisfies MessageTable;
