import { z } from "zod";
import { defineTool } from "./tool";

const inputs = z.object({
  questions: z
    .array(
      z.object({
        header: z.string().default(""),
        question: z.string(),
        options: z.array(z.object({ label: z.string(), description: z.string().optional() })).default([]),
      }),
    )
    .min(1),
});

export const question = defineTool("question", inputs, async ({ questions }, { ask }) => {
  const answers = await ask(questions);
  if (!answers) throw new Error("The question was skipped");
  const output = questions.map(({ question }, index) => `${question} ${answers[index]?.join(", ") ?? ""}`).join("\n");
  return { title: questions[0]?.question, output, metadata: { answers } };
});
