import type { MessageTable } from "../en";

export const skills = {} satisfies MessageTable;
