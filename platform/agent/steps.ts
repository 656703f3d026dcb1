import { HELP_ENTRIES } from "@shared/grammar/forms";
import { formatHelp, LIVE_TOUR } from "@shared/grammar/help";
import type { Step } from "@shared/grammar/step";
import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";
import { findAppByName } from "../connectors/apps";
import { askUser } from "./ask-user";
import { addFromMarketplace, setUpFromTemplate } from "./marketplace";
import { forget, remember } from "./memory";
import { setUpBot } from "./own-setup";
import { followPlan, resumePlan } from "./plans";
import { findAttachedFile } from "./request";
import { addWebhook, checkIn, createRoutine, summarizeRoutines } from "./routines";
import serveScript from "./serve-folder.mjs?raw";
import { listSkills, recallSkill, saveRunAsSkill, saveSkill } from "./skills";
import { recordingDescriptions, toMeetingNotes } from "./spoken";
import type { Outcome, StepContext, StepResult } from "./step-context";
import { runOnThisPc } from "./this-pc";
import { NO_FILES_FOUND } from "./tools/glob";
import { absolutePath, fileLink, shellWord } from "./tools/paths";
import { appSlug, connectCommand, deployCommand, sendMailCommand } from "./tools/platform-command";
import { fileTextOf } from "./tools/read";
import { undoChange } from "./undo";

const SERVE_SCRIPT = "/opt/zendrel/serve.mjs";
const READ_OUT_OF_A_PAGE = 600;
const MAX_WORDS = 100_000;
const REPEATS_EVERY_MS = 700;

/** Runs one step with the agent's tools and returns the text to report. */
export async function runStep(step: Step, context: StepContext): Promise<StepResult> {
  const request = context.history.findLast(({ info }) => info.role === "user");
  // Uploads are on the cloud computer, also in a thread that works on the user's own computer.
  const attached = step.does === "read" && request ? findAttachedFile(step.path, [request]) : undefined;
  const onThisPc = attached === undefined ? runOnThisPc(step, context) : undefined;
  if (onThisPc) return onThisPc;
  const { phrases } = context;
  const resultFrom = (outcome: Outcome, say: (output: string) => string): StepResult => ({
    say: outcome.ok ? say(outcome.output) : phrases.failed(outcome.error),
  });
  switch (step.does) {
    case "run": {
      const outcome = await context.callTool("bash", { command: step.command });
      return resultFrom(outcome, (output) => phrases.commandPrinted(step.command, output));
    }
    case "write": {
      const outcome = await context.callTool("write", { filePath: absolutePath(step.path), content: step.text });
      return resultFrom(outcome, () => phrases.wroteFile(fileLink(step.path)));
    }
    case "read": {
      const path = await findFile(step.path, context);
      const outcome = await context.callTool("read", { filePath: absolutePath(path) });
      return resultFrom(outcome, (output) => phrases.fileContains(fileLink(path), fileTextOf(output)));
    }
    case "replace": {
      const { from, to } = step;
      const path = await findFile(step.path, context);
      const change = { filePath: absolutePath(path), oldString: from, newString: to, replaceAll: true };
      return resultFrom(await context.callTool("edit", change), () => phrases.changedFile(fileLink(path)));
    }
    case "list": {
      const outcome = await context.callTool("list", { path: absolutePath(step.path) });
      return resultFrom(outcome, (output) => phrases.listedFolder(step.path, output.match(/^ {2}\S/gm)?.length ?? 0));
    }
    case "search": {
      const outcome = await context.callTool("grep", { pattern: step.text });
      const nothing = phrases.foundNothing(step.text);
      return resultFrom(outcome, (output) =>
        output === "Nothing found" ? nothing : phrases.foundText(step.text, output),
      );
    }
    case "find": {
      const outcome = await context.callTool("glob", { pattern: step.pattern });
      const nothing = phrases.foundNoFile(step.pattern);
      return resultFrom(outcome, (output) =>
        output === NO_FILES_FOUND ? nothing : phrases.foundText(step.pattern, output),
      );
    }
    case "show-file": {
      const outcome = await context.callTool("show", { path: absolutePath(step.path) });
      return resultFrom(outcome, () => phrases.showed(fileLink(step.path)));
    }
    case "browse": {
      const picture = `screenshots/page-${Date.now()}.png`;
      const click = step.target === undefined ? [] : [`click ${shellWord(step.target)}`];
      const actions = [`open ${shellWord(step.address)}`, ...click, `screenshot ${picture}`];
      const command = actions.map((action) => `agent-browser ${action}`).join(" && ");
      return resultFrom(await context.callTool("bash", { command }), () =>
        phrases.browsed(step.address, fileLink(picture)),
      );
    }
    case "delete": {
      const outcome = await context.callTool("bash", { command: `rm -r ${shellWord(step.path)}` });
      return resultFrom(outcome, () => phrases.deleted(step.path));
    }
    case "send": {
      const outcome = await context.callTool("bash", { command: sendMailCommand(step.receiver, step.text) });
      return resultFrom(outcome, () => phrases.sentMessage(step.receiver));
    }
    case "tell-words":
      return { say: context.library.words(Math.min(step.count, MAX_WORDS), context.language), isExact: true };
    case "say":
      return { say: step.text, isExact: true };
    case "think":
      await context.think(step.seconds);
      return { say: phrases.thoughtForSeconds(step.seconds) };
    case "ask": {
      const answer = await askUser(context, step.question, step.options);
      return {
        say: answer === undefined ? phrases.unanswered(step.question) : phrases.answered(step.question, answer),
      };
    }
    case "plan":
      return followPlan(step, context);
    case "carry-on":
      return resumePlan(context);
    case "remember":
      return remember(step.text, context);
    case "forget":
      return forget(step.text, context);
    case "learn":
      return saveRunAsSkill(step.text, context);
    case "list-skills":
      return listSkills(context);
    case "use-skill":
      return recallSkill(step.name, context);
    case "save-skill":
      return saveSkill(step, context);
    case "add-from-marketplace":
      return addFromMarketplace(step.item, context);
    case "set-up-from-template":
      return setUpFromTemplate(step.template, context);
    case "set-up-itself":
      return setUpBot(context);
    case "create-routine":
      return createRoutine(step, context);
    case "add-webhook":
      return addWebhook(step.name, context);
    case "check-in":
      return checkIn(step.responsibility, context);
    case "brief":
      return summarizeRoutines(context);
    case "write-notes":
      return { say: step.transcript ? phrases.meetingNotes(toMeetingNotes(step.transcript)) : phrases.heardNothing() };
    case "recall-call":
      return { say: phrases.callSummary(step.said) };
    case "describe-recording":
      return { say: phrases.recordingSummary(recordingDescriptions(context.history)) };
    case "compare":
      // The answer is a message of its own, because the run logs show a run's last message.
      return { say: phrases.reportedBefore(step.previous), endsMessage: true };
    case "undo":
      return undoChange(context, step.change, step.after);
    case "show": {
      const title = /<title>([^<]*)<\/title>|<h1[^<>]*>([^<]+)<\/h1>/i.exec(step.page);
      const name = (title?.[1] ?? title?.[2])?.trim() || "a page";
      const outcome = await context.callTool("show", { type: "html", title: name, content: step.page });
      return resultFrom(outcome, () => phrases.showed(name));
    }
    case "serve": {
      await context.computer.files.write(SERVE_SCRIPT, serveScript);
      // Use a path relative to the workspace: without a sandbox, the computer's folders are not at the root.
      const command = `node ..${SERVE_SCRIPT} ${shellWord(step.folder)} --port ${step.port}`;
      const outcome = await context.callTool("bash", { command, background: true });
      const address = `http://localhost:${step.port}`;
      if (outcome.ok && !outcome.output.includes(address)) return { say: phrases.failed(outcome.output) };
      return resultFrom(outcome, () => phrases.serves(step.folder, address));
    }
    case "deploy": {
      const outcome = await context.callTool("bash", { command: deployCommand(step.folder) });
      return resultFrom(outcome, (address) => phrases.deployedFolder(step.folder, address));
    }
    case "fetch": {
      const outcome = await context.callTool("web_fetch", { url: step.address });
      return resultFrom(outcome, (output) => {
        const { title, text } = fetchedPage.parse(JSON.parse(output));
        const beginning = text.length > READ_OUT_OF_A_PAGE ? `${text.slice(0, READ_OUT_OF_A_PAGE)}…` : text;
        return phrases.readPage(title, beginning);
      });
    }
    case "search-web": {
      const outcome = await context.callTool("web_search", { query: step.text });
      return resultFrom(outcome, (output) => {
        const { results } = searchResults.parse(JSON.parse(output));
        return phrases.searched(step.text, results.map(({ title, url }) => `- [${title}](${url})`).join("\n"));
      });
    }
    case "call": {
      const input = jsonObject(step.input);
      if (!input) return { say: phrases.isNotJson(step.input) };
      return resultFrom(await context.callTool(step.tool, input), () =>
        phrases.calledTool(step.tool, !context.isOwnTool(step.tool)),
      );
    }
    case "connect": {
      const outcome = await context.callTool("bash", { command: connectCommand(step.app) });
      return resultFrom(outcome, () => phrases.needsApp(findAppByName(step.app)?.name ?? step.app));
    }
    case "use-app": {
      const { app, account, text } = step;
      const args = { ...(account && { account }), ...(text !== undefined && { text }) };
      const action = text === undefined ? "list_notes" : "add_note";
      const outcome = await context.callTool("zendrel_connectors_call", { connector: appSlug(app), action, args });
      return resultFrom(outcome, (output) => phrases.appNotes(app, appNotes.parse(JSON.parse(output)).notes));
    }
    case "start-process":
    case "show-output":
    case "stop-process":
    case "open-page":
    case "fill-field":
    case "click-on":
    case "read-page":
    case "take-screenshot":
    case "use-own-browser":
    case "do-browser-job":
    case "call-on-computer":
      return { say: phrases.needsThisPc() };
    case "thank":
      return { say: phrases.hasConnected(step.app) };
    case "hand-over": {
      const outcome = await context.callTool("send_message", { to: step.bot, text: step.text });
      return resultFrom(outcome, () => phrases.handedOver(step.bot));
    }
    case "list-missed":
      return {
        say: phrases.missedMessages(context.missed.map(({ from, text }) => `${from ?? phrases.userLabel()}: ${text}`)),
      };
    case "decline-floor":
      return { say: phrases.hasNothingToAdd(step.bot) };
    case "fail":
      throw new Error(step.error);
    case "repeat": {
      await context.pause(REPEATS_EVERY_MS);
      const next = step.times > 1 ? [[{ ...step, times: step.times - 1 }]] : [];
      return { say: phrases.repeatsItself(), next, endsMessage: true };
    }
    case "name-model":
      return { say: phrases.usesModel(context.model.id, context.model.effort) };
    case "introduce":
      return { say: phrases.introduction(HELP_ENTRIES.flatMap(({ example, featured }) => (featured ? example : []))) };
    case "help":
      return {
        say: `${phrases.help()}\n\n${formatHelp(HELP_ENTRIES)}\n\n${phrases.liveTour(LIVE_TOUR)}`,
        isExact: true,
      };
    case "show-workspace": {
      const outcome = await context.callTool("list", { path: absolutePath(".") });
      // The first line is the folder itself, so the workspace is empty if there is no other line.
      return resultFrom(outcome, (output) =>
        output.includes("\n") ? phrases.workspace(output) : phrases.emptyWorkspace(),
      );
    }
    case "set-up": {
      const name = await askUser(context, phrases.askName(), []);
      const tips: Step = { does: "say", text: phrases.setUpTips() };
      return { next: name ? [[{ does: "remember", text: `Call me ${name}` }], [tips]] : [[tips]] };
    }
    case "receive":
      return { say: phrases.receivedFiles(step.files) };
    case "wonder":
      return { say: phrases.understoodNothing(exampleNear(step.text)) };
    case "leave-out":
      return { say: phrases.leftOut(step.lines) };
  }
}

const appNotes = z.object({ notes: z.array(z.string()) });
const fetchedPage = z.object({ title: z.string(), text: z.string() });
const searchResults = z.object({ results: z.array(z.object({ title: z.string(), url: z.string() })) });

/**
 * Returns the path of the file that the user means. An attachment of the latest message comes first, unless the bot has
 * written that file since. Next come the file at this path, and then an earlier attachment.
 */
async function findFile(path: string, { history, computer }: StepContext): Promise<string> {
  const turn = history.slice(history.findLastIndex(({ info }) => info.role === "user"));
  const isWritten = turn.some(({ parts }) =>
    parts.some(
      (part) => part.type === "tool" && part.tool === "write" && part.state.input?.filePath === absolutePath(path),
    ),
  );
  const attached = isWritten ? undefined : findAttachedFile(path, turn);
  if (attached !== undefined) return attached;
  const earlier = findAttachedFile(path, history);
  return earlier === undefined || (await computer.files.exists(path)) ? path : earlier;
}

function jsonObject(text: string): Record<string, unknown> | undefined {
  return z.record(z.string(), z.unknown()).safeParse(tryParseJson(text)).data;
}

/**
 * Returns the example that shares a word with the request, or else the first one. Leaves out those that work only in a
 * thread on the user's own computer.
 */
function exampleNear(text: string): string {
  const words = text.toLowerCase().match(/\p{L}{4,}/gu) ?? [];
  const examples = HELP_ENTRIES.flatMap(({ group, example }) => (group === "Your own computer" ? [] : example));
  const near = examples.find((example) => words.some((word) => example.toLowerCase().includes(word)));
  return near ?? examples[0] ?? "help";
}
