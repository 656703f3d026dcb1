import { codeBlock } from "@shared/values/code-block";
import { FIRST_FILE, SET_UP_EXAMPLES, webhookCommand } from "./examples";
import { bullets, excerpt, formatReason, inlineCode, quote, quotedList, withPlaceholder } from "./markdown";
import type { Phrases } from "./phrases";

export const english: Phrases = {
  introduction: (examples) =>
    `hello! I am the local platform's small agent: there is no language model behind me, but my tools are real. Try one of these lines, or write “help” for the full list:\n\n${codeBlock(examples.join("\n"))}`,
  help: () =>
    "I understand these sentences. A message can hold several, one per line, and a line that begins with + runs in parallel with the one before it.",
  workspace: (listing) => `this is what my workspace holds:\n\n${excerpt(listing)}`,
  emptyWorkspace: () =>
    `my workspace, ${inlineCode("/workspace")}, is still empty. Attach a file, or let me create one:\n\n${codeBlock(FIRST_FILE)}`,
  askName: () => "What should I call you?",
  setUpTips: () =>
    `I read my memory before every reply. These lines change how I answer:\n\n${codeBlock(SET_UP_EXAMPLES)}`,
  startsRequests: (requests) =>
    `“${requests}” is what I am asked. Let me see what I can do about it, one step after the other.`,
  thoughtForSeconds: (seconds) => `I have thought for ${seconds === 1 ? "1 second" : `${seconds} seconds`}.`,
  failed: (reason) => `that did not work${formatReason(reason)}`,
  commandPrinted: (command, output) =>
    output
      ? `${inlineCode(command)} printed:\n\n${excerpt(output)}`
      : `${inlineCode(command)} ran and printed nothing.`,
  wroteFile: (file) => `I wrote ${file}.`,
  fileContains: (file, text) => `${file} contains:\n\n${excerpt(text)}`,
  changedFile: (file) => `I changed ${file}.`,
  deleted: (path) => `${inlineCode(path)} is deleted.`,
  listedFolder: (folder, entries) => `${inlineCode(folder)} holds ${entries === 1 ? "1 entry" : `${entries} entries`}.`,
  foundText: (text, lines) => `I found ${inlineCode(text)} here:\n\n${excerpt(lines)}`,
  foundNothing: (text) => `${inlineCode(text)} is in none of the files.`,
  foundNoFile: (pattern) => `no file matches ${inlineCode(pattern)}.`,
  browsed: (address, screenshot) => `I visited ${inlineCode(address)} and took a screenshot: ${screenshot}`,
  liveTour: (message) =>
    `To see five windows at work, open the Live tab of my computer and send:\n\n${codeBlock(message)}`,
  sentMessage: (receiver) => `I sent it to ${receiver}. The local platform keeps such messages in its outbox.`,
  answered: (question, answer) => `you answered “${question}” with: ${answer}`,
  unanswered: (question) => `you left “${question}” open, so I go on without an answer.`,
  finishedPlan: (items) => `the plan is done, ${items === 1 ? "with its 1 step" : `all ${items} steps of it`}.`,
  stoppedPlan: (done, items, next) => `I stopped after ${done} of ${items} steps. Next would be “${next}”.`,
  didNotWork: (items) => `${quotedList(items)} did not work.`,
  onlyTicked: (items) => `I only ticked off ${quotedList(items)}, because that is nothing I know how to do.`,
  hasNoPlan: () => "there is no open plan that I could carry on with.",
  remembers: (text) => `I will remember this: “${text}”`,
  forgot: (text) => `I forgot this: “${text}”`,
  neverKnew: (text) => (text ? `I remember nothing about “${text}”.` : "I remember nothing that I could forget."),
  hasSkills: (names) =>
    names.length > 0 ? `these are my skills:\n\n${bullets(names.map(inlineCode))}` : "I have no skills.",
  followsSkill: (name, text) => `the skill ${inlineCode(name)} says:\n\n${quote(text)}`,
  savedSkill: (name, version) =>
    `I saved ${inlineCode(name)} as version ${version} in your skill library. Install it under Skills in a bot's settings.`,
  hasNothingToSave: () => "there is no earlier request that I could save as a skill.",
  runsDaily: (time) => `I will do this every day at ${time}. You can change it in Automations.`,
  runsIn: (minutes) => `I will do this in ${minutes === 1 ? "1 minute" : `${minutes} minutes`}.`,
  addedWebhook: (name, address) =>
    `the webhook “${name}” listens at this address. Keep it secret. Each JSON request starts a thread, for example:\n\n${codeBlock(webhookCommand(address))}`,
  cannotLookAfter: (responsibility) => `I cannot look after “${responsibility}” by myself, so nothing has changed.`,
  cannotSendReport: () =>
    "I could not text you or write to you on Slack: the local platform delivers no such messages.",
  reportedBefore: (report) => `last time I reported:\n\n${quote(report)}`,
  brief: ({ happened, planned, needsUser }) =>
    [
      happened.length > 0 ? `since yesterday I finished ${quotedList(happened)}.` : "nothing has run since yesterday.",
      planned.length > 0 ? `Later today:\n\n${bullets(planned)}` : "Nothing more is planned for today.",
      needsUser.length > 0 ? `This needs you:\n\n${bullets(needsUser)}` : "Nothing needs you.",
    ].join("\n\n"),
  askPurpose: () => "What am I for?",
  isSetUp: () => "I wrote your answers into my blurb and my instructions. They hold from your next message on.",
  undidSetup: () => "my setup is back as it was.",
  undidChange: (file) => `${file} is back as it was.`,
  hasNothingToUndo: () => "there is no change of mine that I could take back.",
  showed: (title) => `here is ${title}.`,
  serves: (folder, address) => `${inlineCode(folder)} is served at ${inlineCode(address)} of my computer.`,
  servesHere: (folder, address) => `${inlineCode(folder)} is served at ${address} on your computer.`,
  installedItem: (item, files, secrets) =>
    [
      `I added ${item}. It brought these files:\n\n${bullets(files)}`,
      ...(secrets.length > 0
        ? [
            `It also needs ${secrets.map(inlineCode).join(", ")}. Add it as a secret in my settings, not here in the chat.`,
          ]
        : []),
    ].join("\n\n"),
  isReady: (template) => `I am set up as your ${template}. What I still need from you is above, if anything.`,
  deployedFolder: (folder, address) =>
    `${inlineCode(folder)} is online at ${address}. You can manage the site in Deployments.`,
  readPage: (title, beginning) => `“${title}” begins like this:\n\n${quote(beginning)}`,
  searched: (text, results) =>
    results
      ? `this is what I found about “${text}”:\n\n${results}`
      : `I found nothing about “${text}”. My web is small.`,
  calledTool: (tool, isApp) =>
    isApp
      ? `${inlineCode(tool)} answered with what I gave it: no app stands behind it on the local platform.`
      : `${inlineCode(tool)} is done.`,
  isNotJson: (text) => `this is no JSON object: ${inlineCode(text)}`,
  needsCloud: () =>
    "I can do that only with the files of my cloud computer, and this thread works on yours. Choose Cloud above the message box for it.",
  needsThisPc: () =>
    "I can do that only on your own computer. Choose This PC above the message box, then ask me again.",
  startedCommand: (command) => `${inlineCode(command)} is running. “show its output” tells what it has printed.`,
  stoppedCommand: (command) => `${inlineCode(command)} is stopped.`,
  listedDownloads: (downloads) => `these are the browser's downloads:\n\n${bullets(downloads.map(inlineCode))}`,
  sawPage: (title, controls) =>
    controls.length > 0 ? `“${title}” is open. I see:\n\n${excerpt(controls.join("\n"))}` : `“${title}” is open.`,
  heardPage: (messages) => `the page says: “${messages}”`,
  tookScreenshot: () => "this is what I see. Open the picture to enlarge it.",
  endedJob: (status, message) =>
    `fast mode ended with ${inlineCode(status)}${formatReason(message || "it gave no reason")}`,
  needsApp: (app) => `I need ${app} for this. Connect it, then tell me to carry on.`,
  hasConnected: (app) => `thank you, I take it that ${app} is connected.`,
  appNotes: (app, notes) =>
    notes.length > 0 ? `${app} holds these notes:\n\n${bullets(notes)}` : `${app} holds no notes yet.`,
  handedOver: (bot) => `I handed it to @${bot}.`,
  missedMessages: (lines) =>
    lines.length > 0 ? `this is what I had missed:\n\n${bullets(lines)}` : "I had missed nothing.",
  userLabel: () => "You",
  hasNothingToAdd: (bot) => `I have nothing to add to what ${bot} wrote.`,
  usesModel: (id, effort = "default") => `this turn runs on ${inlineCode(id)}, with the effort ${inlineCode(effort)}.`,
  repeatsItself: () => "I am repeating myself until somebody stops me.",
  meetingNotes: ({ summary, decisions, actions }) =>
    `these are the notes, in the meeting's own words.\n\n**Summary**\n\n${bullets(summary)}\n\n**Decisions**\n\n${bullets(withPlaceholder(decisions, "None that I noticed"))}\n\n**Action items**\n\n${bullets(withPlaceholder(actions, "None that I noticed"))}\n\nShould any of this go to anyone?`,
  heardNothing: () => "the transcript is empty, so there is nothing to write notes about.",
  callSummary: (said) =>
    said.length > 0
      ? `I have read our call. This is what you said:\n\n${bullets(said)}\n\nTell me here which of it I should do.`
      : "I have read our call, but I heard nothing from you in it.",
  recordingSummary: (descriptions) =>
    descriptions.length > 0
      ? `this is what came with it:\n\n${descriptions.map(quote).join("\n\n")}`
      : "no recording was described to me. Attach one, then ask again.",
  leftUnchanged: () => "all right, I left it as it was.",
  receivedFiles: (files) => `I received ${quotedList(files)}.`,
  leftOut: (lines) => `I left out ${quotedList(lines)}, because I did not understand it.`,
  understoodNothing: (example) =>
    `I am only a small agent and did not understand that. Try this, for example:\n\n${codeBlock(example)}\n\n“help” shows all that I can do.`,
  summary: (requests, tools) =>
    `So far ${tools === 1 ? "1 tool was" : `${tools} tools were`} used for these requests:\n\n${bullets(requests)}`,
};
