import type { MessageTable } from "../en";

export const organization = {} satisfies MessageTable;
