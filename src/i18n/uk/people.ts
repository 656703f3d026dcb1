import type { MessageTable } from "../en";

export const people = {} satisfies MessageTable;
