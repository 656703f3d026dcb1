import type { MessageTable } from "../en";

export const place = {} satisfies MessageTable;
