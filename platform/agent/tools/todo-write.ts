import { z } from "zod";
import { defineTool } from "./tool";

const todo = z.object({ content: z.string(), status: z.enum(["pending", "in_progress", "completed"]) });

export const todos = z.array(todo);

export type Todo = z.infer<typeof todo>;

/** Records the plan; the latest call holds its current state. */
export const todoWrite = defineTool("todowrite", z.object({ todos }), async ({ todos }) => ({
  output: JSON.stringify(todos, null, 2),
}));
