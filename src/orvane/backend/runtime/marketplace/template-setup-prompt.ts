/**
 * The first message to a bot that was created from a template. Like all prompts, it is in English regardless of the
 * app's language.
 */
export function templateSetupPrompt(title: string): string {
  return `You were just created from the "${title.replaceAll("-", " ")}" template. Everything it needs — its agent(s), skills, triggers, and the connectors it depends on — is already in this project's files.

Set it up so it is ready to run:
1. If the template includes an \`install.md\`, read it first and follow it as the template-specific setup guide.
2. Read \`zendrel.yaml\` and the files under \`.zendrel/\` to understand what this project is and what it needs.
3. Create the connections it requires (connectors + secrets). Always mint a setup link with the \`request_secret\` / \`connect\` tools (or \`zendrel secrets request\` / \`zendrel connectors connect\`) — never ask me to paste a raw key into chat.
4. Leave any triggers that are off by default off, and ask before enabling anything that sends messages, spends money, or contacts people.
5. When it is wired up, tell me in plain language what now works and what (if anything) you still need from me to go live.

Follow the guardrails in the agent's own instructions, and don't push to main without a change request.`;
}
