import { z } from "zod";
import type { StepContext } from "./step-context";

/** Asks the user a question. Returns the answer, or undefined if they skipped the question. */
export async function askUser(
  context: StepContext,
  question: string,
  labels: readonly string[],
): Promise<string | undefined> {
  const options = labels.map((label) => ({ label }));
  const outcome = await context.callTool("question", { questions: [{ question, options }] });
  if (!outcome.ok) return undefined;
  const [answer = []] = z.array(z.array(z.string())).parse(outcome.metadata?.answers);
  return answer.join(", ");
}
