import type { MessageTable } from "../en";

export const teamMembers = {} satisfies MessageTable;
