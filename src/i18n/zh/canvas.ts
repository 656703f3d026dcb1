import type { MessageTable } from "../en";

export const canvas = {} satisfies MessageTable;
