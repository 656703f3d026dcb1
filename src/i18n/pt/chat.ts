import type { MessageTable } from "../en";

export const chat = {} satisfies MessageTable;
