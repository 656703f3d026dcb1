import type { MessageTable } from "../en";

export const browser = {} satisfies MessageTable;
