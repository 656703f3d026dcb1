import type { PermissionResponse } from "@shared/code/daemon-protocol";
import { formatToolInput, parseMcpToolName, toolNameForDisplay } from "@shared/code/tool-names";
import {
  MAX_ANSWER_LENGTH,
  type PermissionButton,
  type PermissionCard,
  type PermissionQuestion,
} from "@shared/design-agent/permission-card";
import { isRecord } from "@shared/values/is-record";
import { lastSegment } from "@shared/values/last-segment";
import { commandSummary } from "./command-summary";
import { type OfferedAction, permissionRequestSchema, questionsSchema, type ReadRequest } from "./permission-request";

interface AnsweringButton extends PermissionButton {
  readonly response: PermissionResponse;
}

const APPROVAL = "Needs your approval";
const DENIED = "Denied by user";
const KEEP_PLANNING =
  "The user wants to keep planning. Stay in plan mode, ask what to change, and refine the plan before implementing.";
const HEADING = /^[ \t]*#{1,3}[ \t]+(.*)$/m;
const MAX_PLAN = 20_000;
const MAX_PREVIEW = 2000;
const MAX_DESCRIPTION = 400;
const MAX_OPTIONS = 12;
const MAX_ANSWERS = 8;

/**
 * Describes a permission request to the user. Each button has the same effect as its counterpart in the code
 * application.
 */
export function permissionCard(raw: unknown): PermissionCard {
  const request = permissionRequestSchema.parse(raw);
  const questions = request.kind === "question" ? questionsOf(request) : [];
  if (questions.length > 0) {
    const title = request.title || "The agent has a question";
    return { kind: "question", badge: "Needs your answer", title, questions, buttons: [] };
  }
  const buttons = buttonsFor(request).map(({ id, label, tone }) => ({ id, label, tone }));
  if (request.kind === "plan") {
    const plan = planOf(request);
    const title = HEADING.exec(plan)?.[1]?.trim() || "Review the plan";
    const description = request.description ?? "";
    return { kind: "plan", badge: APPROVAL, title, description, plan: truncateText(plan, MAX_PLAN), buttons };
  }
  const { title, preview } = toolSummary(request);
  const description = request.description === title ? "" : truncateText(request.description ?? "", MAX_DESCRIPTION);
  return { kind: "tool", badge: APPROVAL, title, description, preview: truncateText(preview, MAX_PREVIEW), buttons };
}

/** Returns the response for the daemon, or undefined if the request's card does not offer this choice. */
export function permissionResponse(raw: unknown, choice: unknown): PermissionResponse | undefined {
  if (!isRecord(choice)) return undefined;
  if (choice.dismiss) return { behavior: "deny", message: "Dismissed by user" };
  const request = permissionRequestSchema.parse(raw);
  if (isRecord(choice.answers)) {
    const answers = Object.entries(choice.answers)
      .slice(0, MAX_ANSWERS)
      .flatMap(([header, answer]) =>
        typeof answer === "string" ? [[header.slice(0, 80), answer.slice(0, MAX_ANSWER_LENGTH)]] : [],
      );
    return { behavior: "allow", updatedInput: { ...request.input, answers: Object.fromEntries(answers) } };
  }
  return buttonsFor(request).find(({ id }) => id === choice.button)?.response;
}

function toolSummary(request: ReadRequest): { readonly title: string; readonly preview: string } {
  const { name, detail, input } = request;
  // A tool server names its arguments as it likes: its "command" may be only a part of what the tool does.
  const known = parseMcpToolName(name) ? undefined : knownToolSummary(request);
  return (
    known ?? { title: `Use ${toolName(name) || "this tool"}?`, preview: formatToolInput({ ...detail.input, ...input }) }
  );
}

/** Describes a command, a file or a web page; undefined for other tools. */
function knownToolSummary({ name, detail, input }: ReadRequest): ReturnType<typeof toolSummary> | undefined {
  const command = detail.command ?? textOf(detail.input?.command) ?? textOf(input.command) ?? textOf(input.cmd);
  if (command) {
    const place = detail.cwd ? `\n  in ${detail.cwd}` : "";
    return { title: `${commandSummary(command)}?`, preview: `$ ${command}${place}` };
  }
  const file = detail.filePath ?? textOf(input.file_path);
  // A deletion's details have the type "edit".
  const verb = name === "delete" ? "Delete" : { edit: "Edit", write: "Create", read: "Read" }[detail.type ?? ""];
  if (file && verb) return { title: `${verb} ${lastSegment(file)}?`, preview: file };
  if (detail.type === "fetch" && detail.url) return { title: `Open ${hostOf(detail.url)}?`, preview: detail.url };
  return undefined;
}

/** A truncated command, change or plan ends with a note, so that it does not look complete. */
function truncateText(text: string, maxLength: number): string {
  return text.length > maxLength ? `${text.slice(0, maxLength)}\n… (cut; the whole is longer)` : text;
}

/**
 * Returns a readable name for a tool: its words, followed by the name of its tool server unless that is the product's
 * own.
 */
function toolName(name: string): string {
  const tool = parseMcpToolName(name);
  if (!tool) return name;
  const isOwn = tool.server === "orvane" || tool.server === "orvane-design";
  return toolNameForDisplay(tool.tool) + (isOwn ? "" : ` (${toolNameForDisplay(tool.server)})`);
}

function questionsOf({ input }: ReadRequest): PermissionQuestion[] {
  return (questionsSchema.safeParse(input.questions).data ?? []).map((entry) => ({
    header: entry.header.slice(0, 80),
    question: entry.question.slice(0, 600),
    options: entry.options.slice(0, MAX_OPTIONS),
    multiSelect: Boolean(entry.multiSelect),
    allowOther: entry.options.length === 0 || Boolean(entry.allowOther ?? entry.isOther),
  }));
}

function planOf({ metadata, input, detail }: ReadRequest): string {
  return textOf(metadata.planText) ?? textOf(input.plan) ?? (detail.type === "plan" ? detail.text : undefined) ?? "";
}

function buttonsFor(request: ReadRequest): AnsweringButton[] {
  const { kind, actions } = request;
  const allowing = actions.filter(({ behavior }) => behavior === "allow");
  const denying = actions.find(({ behavior }) => behavior === "deny");
  if (kind === "plan") return planButtons(allowing, denying);
  return actions.length > 0 ? actionButtons(allowing, denying) : ruleButtons(request);
}

function planButtons(allowing: readonly OfferedAction[], denying: OfferedAction | undefined): AnsweringButton[] {
  const approve =
    allowing.find(({ intent }) => intent === "implement") ??
    allowing.find(({ variant }) => variant === "primary") ??
    allowing[0];
  return [
    button("approve", "Approve plan", "primary", { behavior: "allow", selectedActionId: approve?.id ?? "implement" }),
    ...allowing.filter((action) => action !== approve).map(actionButton),
    button("keep", "Keep planning", "ghost", {
      behavior: "deny",
      selectedActionId: denying?.id ?? "reject",
      message: KEEP_PLANNING,
    }),
  ];
}

function actionButtons(allowing: readonly OfferedAction[], denying: OfferedAction | undefined): AnsweringButton[] {
  const always = allowing.find(({ id, label = "" }) => /always|session/i.test(`${id} ${label}`));
  const others = allowing.filter((action) => action !== always);
  const once =
    others.find(({ variant }) => variant === "primary") ??
    others.find(({ id, label = "" }) => /once/i.test(`${id} ${label}`)) ??
    others[0];
  const allow = ({ id }: OfferedAction) => ({ behavior: "allow", selectedActionId: id }) as const;
  return [
    once && button("once", "Allow once", "primary", allow(once)),
    always && button("always", "Always allow", "outline", allow(always)),
    ...others.filter((action) => action !== once).map(actionButton),
    denying && button("deny", "Deny", "ghost", { behavior: "deny", selectedActionId: denying.id, message: DENIED }),
  ].filter((entry) => entry !== undefined);
}

function ruleButtons({ suggestions }: ReadRequest): AnsweringButton[] {
  const rules = allowRuleSuggestions(suggestions);
  return [
    button("once", "Allow once", "primary", { behavior: "allow", selectedActionId: "accept" }),
    ...(rules.length > 0
      ? [
          button("always", "Always allow", "outline", {
            behavior: "allow",
            selectedActionId: "always",
            updatedPermissions: rules,
          }),
        ]
      : []),
    button("deny", "Deny", "ghost", { behavior: "deny", selectedActionId: "reject", message: DENIED }),
  ];
}

function allowRuleSuggestions(suggestions: readonly unknown[]): unknown[] {
  return suggestions.filter((suggestion) => {
    if (!isRecord(suggestion)) return false;
    const { type, behavior } = suggestion;
    const isRule = type === "addRules" || type === "replaceRules";
    return isRule ? behavior === "allow" : type === "setMode" || type === "addDirectories";
  });
}

function actionButton({ id, label }: OfferedAction): AnsweringButton {
  return button(`action:${id}`, label || id, "outline", { behavior: "allow", selectedActionId: id });
}

function button(
  id: string,
  label: string,
  tone: PermissionButton["tone"],
  response: PermissionResponse,
): AnsweringButton {
  return { id, label, tone, response };
}

function hostOf(address: string): string {
  return URL.parse(address)?.host || address;
}

function textOf(value: unknown): string | undefined {
  return typeof value === "string" ? value : undefined;
}
