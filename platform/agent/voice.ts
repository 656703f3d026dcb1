import type { MeetingNotes } from "./spoken";

/**
 * All of the agent's own sentences, implemented once per language. They start in lower case so that they can follow the
 * user's name and a comma; `sentence` capitalises one that starts a text.
 */
export interface Voice {
  introduction(examples: readonly string[]): string;
  help(): string;
  workspace(listing: string): string;
  emptyWorkspace(): string;
  askName(): string;
  setUpTips(): string;
  begins(requests: string): string;
  thought(seconds: number): string;
  failed(reason: string): string;
  printed(command: string, output: string): string;
  wrote(file: string): string;
  contains(file: string, text: string): string;
  changed(file: string): string;
  deleted(path: string): string;
  listed(folder: string, entries: number): string;
  found(text: string, lines: string): string;
  foundNothing(text: string): string;
  foundNoFile(pattern: string): string;
  browsed(address: string, screenshot: string): string;
  liveTour(message: string): string;
  sent(receiver: string): string;
  answered(question: string, answer: string): string;
  unanswered(question: string): string;
  finishedPlan(items: number): string;
  stoppedPlan(done: number, items: number, next: string): string;
  onlyTicked(items: readonly string[]): string;
  hasNoPlan(): string;
  remembers(text: string): string;
  forgot(text: string): string;
  neverKnew(text: string): string;
  hasSkills(names: readonly string[]): string;
  followsSkill(name: string, text: string): string;
  savedSkill(name: string, version: number): string;
  hasNothingToSave(): string;
  runsDaily(time: string): string;
  runsIn(minutes: number): string;
  addedWebhook(name: string, address: string): string;
  cannotLookAfter(responsibility: string): string;
  reportedBefore(report: string): string;
  brief(brief: Brief): string;
  askPurpose(): string;
  isSetUp(): string;
  undidSetup(): string;
  undid(file: string): string;
  hasNothingToUndo(): string;
  showed(title: string): string;
  serves(folder: string, address: string): string;
  deployed(folder: string, address: string): string;
  /** `files` are links. */
  added(item: string, files: readonly string[], secrets: readonly string[]): string;
  isReady(template: string): string;
  readPage(title: string, beginning: string): string;
  searched(text: string, results: string): string;
  called(tool: string, isApp: boolean): string;
  noJson(text: string): string;
  needsThisPc(): string;
  started(command: string): string;
  stopped(command: string): string;
  sawPage(title: string, controls: readonly string[]): string;
  tookScreenshot(): string;
  endedJob(status: string, message: string): string;
  needs(app: string): string;
  hasConnected(app: string): string;
  appNotes(app: string, notes: readonly string[]): string;
  handedOver(bot: string): string;
  missed(lines: readonly string[]): string;
  /** What the user is called in a list of messages. */
  user(): string;
  hasNothingToAdd(bot: string): string;
  repeats(): string;
  model(id: string, effort: string | undefined): string;
  notes(notes: MeetingNotes): string;
  heardNothing(): string;
  call(said: readonly string[]): string;
  recording(descriptions: readonly string[]): string;
  leavesIt(): string;
  receivedFiles(files: readonly string[]): string;
  leftOut(lines: readonly string[]): string;
  puzzled(example: string): string;
  summary(requests: readonly string[], tools: number): string;
}

interface Brief {
  readonly happened: readonly string[];
  readonly planned: readonly string[];
  readonly needsUser: readonly string[];
}

const FIRST_FILE = "write `notes.txt`: Milk and eggs";
const SET_UP_EXAMPLES = 'remember that you sign off with "Cheers"\nremember that you answer in German';

const english: Voice = {
  introduction: (examples) =>
    `hello! I am the local platform's small agent: there is no language model behind me, but my tools are real. Try one of these lines, or write “help” for the full list:\n\n${block(examples.join("\n"))}`,
  help: () =>
    "I understand these sentences. A message can hold several, one per line, and a line that begins with + runs in parallel with the one before it.",
  workspace: (listing) => `this is what my workspace holds:\n\n${excerpt(listing)}`,
  emptyWorkspace: () =>
    `my workspace, ${code("/workspace")}, is still empty. Attach a file, or let me create one:\n\n${block(FIRST_FILE)}`,
  askName: () => "What should I call you?",
  setUpTips: () => `I read my memory before every reply. These lines change how I answer:\n\n${block(SET_UP_EXAMPLES)}`,
  begins: (requests) =>
    `“${requests}” is what I am asked. Let me see what I can do about it, one step after the other.`,
  thought: (seconds) => `I have thought for ${seconds === 1 ? "1 second" : `${seconds} seconds`}.`,
  failed: (reason) => `that did not work${because(reason)}`,
  printed: (command, output) =>
    output ? `${code(command)} printed:\n\n${excerpt(output)}` : `${code(command)} ran and printed nothing.`,
  wrote: (file) => `I wrote ${file}.`,
  contains: (file, text) => `${file} contains:\n\n${excerpt(text)}`,
  changed: (file) => `I changed ${file}.`,
  deleted: (path) => `${code(path)} is deleted.`,
  listed: (folder, entries) => `${code(folder)} holds ${entries === 1 ? "1 entry" : `${entries} entries`}.`,
  found: (text, lines) => `I found “${text}” here:\n\n${excerpt(lines)}`,
  foundNothing: (text) => `“${text}” is in none of the files.`,
  foundNoFile: (pattern) => `no file matches ${code(pattern)}.`,
  browsed: (address, screenshot) => `I visited ${code(address)} and took a screenshot: ${screenshot}`,
  liveTour: (message) => `To see five windows at work, open the Live tab of my computer and send:\n\n${block(message)}`,
  sent: (receiver) => `I sent it to ${receiver}. The local platform keeps such messages in its outbox.`,
  answered: (question, answer) => `you answered “${question}” with: ${answer}`,
  unanswered: (question) => `you left “${question}” open, so I go on without an answer.`,
  finishedPlan: (items) => `the plan is done, ${items === 1 ? "with its 1 step" : `all ${items} steps of it`}.`,
  stoppedPlan: (done, items, next) => `I stopped after ${done} of ${items} steps. Next would be “${next}”.`,
  onlyTicked: (items) => `I only ticked off ${list(items)}, because that is nothing I know how to do.`,
  hasNoPlan: () => "there is no open plan that I could carry on with.",
  remembers: (text) => `I will remember this: “${text}”`,
  forgot: (text) => `I forgot this: “${text}”`,
  neverKnew: (text) => (text ? `I remember nothing about “${text}”.` : "I remember nothing that I could forget."),
  hasSkills: (names) =>
    names.length > 0 ? `these are my skills:\n\n${bullets(names.map(code))}` : "I have no skills.",
  followsSkill: (name, text) => `the skill ${code(name)} says:\n\n${quote(text)}`,
  savedSkill: (name, version) =>
    `I saved ${code(name)} as version ${version} in your skill library. Install it under Skills in a bot's settings.`,
  hasNothingToSave: () => "there is no earlier request that I could save as a skill.",
  runsDaily: (time) => `I will do this every day at ${time}. You can change it in Automations.`,
  runsIn: (minutes) => `I will do this in ${minutes === 1 ? "1 minute" : `${minutes} minutes`}.`,
  addedWebhook: (name, address) =>
    `the webhook “${name}” listens at this address. Keep it secret. Each JSON request starts a thread, for example:\n\n${block(webhookCommand(address))}`,
  cannotLookAfter: (responsibility) => `I cannot look after “${responsibility}” by myself, so nothing has changed.`,
  reportedBefore: (report) => `last time I reported:\n\n${quote(report)}`,
  brief: ({ happened, planned, needsUser }) =>
    [
      happened.length > 0 ? `since yesterday I finished ${list(happened)}.` : "nothing has run since yesterday.",
      planned.length > 0 ? `Later today:\n\n${bullets(planned)}` : "Nothing more is planned for today.",
      needsUser.length > 0 ? `This needs you:\n\n${bullets(needsUser)}` : "Nothing needs you.",
    ].join("\n\n"),
  askPurpose: () => "What am I for?",
  isSetUp: () => "I wrote your answers into my blurb and my instructions. They hold from your next message on.",
  undidSetup: () => "my setup is back as it was.",
  undid: (file) => `${file} is back as it was.`,
  hasNothingToUndo: () => "there is no change of mine that I could take back.",
  showed: (title) => `here is ${title}.`,
  serves: (folder, address) => `${code(folder)} is served at ${code(address)} of my computer.`,
  added: (item, files, secrets) =>
    [
      `I added ${item}. It brought these files:\n\n${bullets(files)}`,
      ...(secrets.length > 0
        ? [`It also needs ${secrets.map(code).join(", ")}. Add it as a secret in my settings, not here in the chat.`]
        : []),
    ].join("\n\n"),
  isReady: (template) => `I am set up as your ${template}. What I still need from you is above, if anything.`,
  deployed: (folder, address) => `${code(folder)} is online at ${address}. You can manage the site in Deployments.`,
  readPage: (title, beginning) => `“${title}” begins like this:\n\n${quote(beginning)}`,
  searched: (text, results) =>
    results
      ? `this is what I found about “${text}”:\n\n${results}`
      : `I found nothing about “${text}”. My web is small.`,
  called: (tool, isApp) =>
    isApp
      ? `${code(tool)} answered with what I gave it: no app stands behind it on the local platform.`
      : `${code(tool)} is done.`,
  noJson: (text) => `this is no JSON object: ${code(text)}`,
  needsThisPc: () =>
    "I can do that only on your own computer. Choose This PC above the message box, then ask me again.",
  started: (command) => `${code(command)} is running. “show its output” tells what it has printed.`,
  stopped: (command) => `${code(command)} is stopped.`,
  sawPage: (title, controls) =>
    controls.length > 0 ? `“${title}” is open. I see:\n\n${excerpt(controls.join("\n"))}` : `“${title}” is open.`,
  tookScreenshot: () => "this is what I see. Open the picture to enlarge it.",
  endedJob: (status, message) => `fast mode ended with ${code(status)}${because(message || "it gave no reason")}`,
  needs: (app) => `I need ${app} for this. Connect it, then tell me to carry on.`,
  hasConnected: (app) => `thank you, I take it that ${app} is connected.`,
  appNotes: (app, notes) =>
    notes.length > 0 ? `${app} holds these notes:\n\n${bullets(notes)}` : `${app} holds no notes yet.`,
  handedOver: (bot) => `I handed it to @${bot}.`,
  missed: (lines) => (lines.length > 0 ? `this is what I had missed:\n\n${bullets(lines)}` : "I had missed nothing."),
  user: () => "You",
  hasNothingToAdd: (bot) => `I have nothing to add to what ${bot} wrote.`,
  model: (id, effort = "default") => `this turn runs on ${code(id)}, with the effort ${code(effort)}.`,
  repeats: () => "I am repeating myself until somebody stops me.",
  notes: ({ summary, decisions, actions }) =>
    `these are the notes, in the meeting's own words.\n\n**Summary**\n\n${bullets(summary)}\n\n**Decisions**\n\n${bullets(orNone(decisions, "None that I noticed"))}\n\n**Action items**\n\n${bullets(orNone(actions, "None that I noticed"))}\n\nShould any of this go to anyone?`,
  heardNothing: () => "the transcript is empty, so there is nothing to write notes about.",
  call: (said) =>
    said.length > 0
      ? `I have read our call. This is what you said:\n\n${bullets(said)}\n\nTell me here which of it I should do.`
      : "I have read our call, but I heard nothing from you in it.",
  recording: (descriptions) =>
    descriptions.length > 0
      ? `this is what came with it:\n\n${descriptions.map(quote).join("\n\n")}`
      : "no recording was described to me. Attach one, then ask again.",
  leavesIt: () => "all right, I left it as it was.",
  receivedFiles: (files) => `I received ${list(files)}.`,
  leftOut: (lines) => `I left out ${list(lines)}, because I did not understand it.`,
  puzzled: (example) =>
    `I am only a small agent and did not understand that. Try this, for example:\n\n${block(example)}\n\n“help” shows all that I can do.`,
  summary: (requests, tools) =>
    `So far ${tools === 1 ? "1 tool was" : `${tools} tools were`} used for these requests:\n\n${bullets(requests)}`,
};

const german: Voice = {
  introduction: (examples) =>
    `hallo! Ich bin der kleine Agent der lokalen Plattform: Hinter mir steht kein Sprachmodell, aber meine Werkzeuge sind echt. Probier eine dieser Zeilen, oder schreib „help“ für die ganze Liste:\n\n${block(examples.join("\n"))}`,
  help: () =>
    "Diese Sätze verstehe ich. Eine Nachricht kann mehrere enthalten, einen pro Zeile, und eine Zeile, die mit + beginnt, läuft gleichzeitig mit der davor.",
  workspace: (listing) => `das liegt in meinem Arbeitsordner:\n\n${excerpt(listing)}`,
  emptyWorkspace: () =>
    `mein Arbeitsordner ${code("/workspace")} ist noch leer. Häng eine Datei an, oder lass mich eine anlegen:\n\n${block(FIRST_FILE)}`,
  askName: () => "Wie soll ich dich nennen?",
  setUpTips: () =>
    `Vor jeder Antwort lese ich mein Gedächtnis. Diese Zeilen ändern, wie ich antworte:\n\n${block(SET_UP_EXAMPLES)}`,
  begins: (requests) => `„${requests}“ ist gefragt. Mal sehen, was ich dafür tun kann, einen Schritt nach dem anderen.`,
  thought: (seconds) => `ich habe ${seconds === 1 ? "1 Sekunde" : `${seconds} Sekunden`} lang nachgedacht.`,
  failed: (reason) => `das hat nicht geklappt${because(reason)}`,
  printed: (command, output) =>
    output ? `${code(command)} hat das ausgegeben:\n\n${excerpt(output)}` : `${code(command)} lief und gab nichts aus.`,
  wrote: (file) => `ich habe ${file} geschrieben.`,
  contains: (file, text) => `in ${file} steht:\n\n${excerpt(text)}`,
  changed: (file) => `ich habe ${file} geändert.`,
  deleted: (path) => `${code(path)} ist gelöscht.`,
  listed: (folder, entries) =>
    `in ${code(folder)} ${entries === 1 ? "liegt 1 Eintrag" : `liegen ${entries} Einträge`}.`,
  found: (text, lines) => `„${text}“ steht hier:\n\n${excerpt(lines)}`,
  foundNothing: (text) => `„${text}“ steht in keiner Datei.`,
  foundNoFile: (pattern) => `keine Datei passt zu ${code(pattern)}.`,
  browsed: (address, screenshot) => `ich habe ${code(address)} besucht und ein Bildschirmfoto gemacht: ${screenshot}`,
  liveTour: (message) =>
    `Fünf Fenster siehst du, wenn du den Tab „Live“ meines Computers öffnest und dies sendest:\n\n${block(message)}`,
  sent: (receiver) =>
    `ich habe es an ${receiver} geschickt. Die lokale Plattform hebt solche Nachrichten im Postausgang auf.`,
  answered: (question, answer) => `du hast auf „${question}“ geantwortet: ${answer}`,
  unanswered: (question) => `du hast „${question}“ offen gelassen, also mache ich ohne Antwort weiter.`,
  finishedPlan: (items) =>
    `der Plan ist fertig, ${items === 1 ? "mit seinem 1 Schritt" : `mit allen ${items} Schritten`}.`,
  stoppedPlan: (done, items, next) =>
    `ich habe nach ${done} von ${items} Schritten aufgehört. Als Nächstes käme „${next}“.`,
  onlyTicked: (items) => `${list(items, "und")} habe ich nur abgehakt, denn das kann ich nicht.`,
  hasNoPlan: () => "es gibt keinen offenen Plan, mit dem ich weitermachen könnte.",
  remembers: (text) => `ich merke mir das: „${text}“`,
  forgot: (text) => `ich habe das vergessen: „${text}“`,
  neverKnew: (text) => (text ? `über „${text}“ weiß ich nichts.` : "ich weiß nichts, was ich vergessen könnte."),
  hasSkills: (names) =>
    names.length > 0 ? `das sind meine Skills:\n\n${bullets(names.map(code))}` : "ich habe keine Skills.",
  followsSkill: (name, text) => `im Skill ${code(name)} steht:\n\n${quote(text)}`,
  savedSkill: (name, version) =>
    `ich habe ${code(name)} als Version ${version} in deiner Skill-Bibliothek gespeichert. Installier ihn in den Einstellungen eines Bots unter Skills.`,
  hasNothingToSave: () => "es gibt keine frühere Bitte, die ich als Skill speichern könnte.",
  runsDaily: (time) => `das mache ich jeden Tag um ${time}. Ändern kannst du es unter Automations.`,
  runsIn: (minutes) => `das mache ich in ${minutes === 1 ? "einer Minute" : `${minutes} Minuten`}.`,
  addedWebhook: (name, address) =>
    `der Webhook „${name}“ hört auf diese Adresse. Halte sie geheim. Jede JSON-Anfrage beginnt einen Thread, zum Beispiel:\n\n${block(webhookCommand(address))}`,
  cannotLookAfter: (responsibility) =>
    `um „${responsibility}“ kann ich mich nicht selbst kümmern, also hat sich nichts geändert.`,
  reportedBefore: (report) => `beim letzten Mal habe ich berichtet:\n\n${quote(report)}`,
  brief: ({ happened, planned, needsUser }) =>
    [
      happened.length > 0
        ? `seit gestern habe ich ${list(happened, "und")} erledigt.`
        : "seit gestern ist nichts gelaufen.",
      planned.length > 0 ? `Heute noch:\n\n${bullets(planned)}` : "Für heute ist nichts mehr geplant.",
      needsUser.length > 0 ? `Das braucht dich:\n\n${bullets(needsUser)}` : "Nichts braucht dich.",
    ].join("\n\n"),
  askPurpose: () => "Wofür bin ich da?",
  isSetUp: () =>
    "ich habe deine Antworten in meine Beschreibung und meine Anweisungen geschrieben. Sie gelten ab deiner nächsten Nachricht.",
  undidSetup: () => "meine Einrichtung ist wieder wie vorher.",
  undid: (file) => `${file} ist wieder wie vorher.`,
  hasNothingToUndo: () => "es gibt keine Änderung von mir, die ich zurücknehmen könnte.",
  showed: (title) => `hier ist ${title}.`,
  serves: (folder, address) => `${code(folder)} ist auf meinem Computer unter ${code(address)} erreichbar.`,
  added: (item, files, secrets) =>
    [
      `${item} ist jetzt dabei, mit diesen Dateien:\n\n${bullets(files)}`,
      ...(secrets.length > 0
        ? [
            `Dafür brauche ich noch ${secrets.map(code).join(", ")}: als Secret in meinen Einstellungen, nicht hier im Chat.`,
          ]
        : []),
    ].join("\n\n"),
  isReady: (template) => `Ich bin als „${template}“ eingerichtet. Was ich noch von dir brauche, steht oben.`,
  deployed: (folder, address) =>
    `${code(folder)} ist online: ${address}. Unter „Deployments“ kannst du die Website verwalten.`,
  readPage: (title, beginning) => `„${title}“ beginnt so:\n\n${quote(beginning)}`,
  searched: (text, results) =>
    results
      ? `das habe ich über „${text}“ gefunden:\n\n${results}`
      : `über „${text}“ habe ich nichts gefunden. Mein Netz ist klein.`,
  called: (tool, isApp) =>
    isApp
      ? `${code(tool)} hat mit dem geantwortet, was ich ihm gab: Auf der lokalen Plattform steht keine App dahinter.`
      : `${code(tool)} ist fertig.`,
  noJson: (text) => `das ist kein JSON-Objekt: ${code(text)}`,
  needsThisPc: () =>
    "das kann ich nur auf deinem eigenen Computer. Wähl über dem Nachrichtenfeld „Dieser PC“ und frag dann noch einmal.",
  started: (command) => `${code(command)} läuft. „show its output“ zeigt, was es ausgegeben hat.`,
  stopped: (command) => `${code(command)} ist beendet.`,
  sawPage: (title, controls) =>
    controls.length > 0
      ? `„${title}“ ist offen. Ich sehe:\n\n${excerpt(controls.join("\n"))}`
      : `„${title}“ ist offen.`,
  tookScreenshot: () => "das sehe ich gerade. Öffne das Bild, um es zu vergrößern.",
  endedJob: (status, message) =>
    `der schnelle Modus endete mit ${code(status)}${because(message || "ohne Begründung")}`,
  needs: (app) => `dafür brauche ich ${app}. Verbinde es und sag mir dann, dass ich weitermachen soll.`,
  hasConnected: (app) => `danke, dann ist ${app} wohl verbunden.`,
  appNotes: (app, notes) =>
    notes.length > 0 ? `${app} enthält diese Notizen:\n\n${bullets(notes)}` : `${app} enthält noch keine Notizen.`,
  handedOver: (bot) => `ich habe es an @${bot} weitergegeben.`,
  missed: (lines) => (lines.length > 0 ? `das hatte ich verpasst:\n\n${bullets(lines)}` : "ich hatte nichts verpasst."),
  user: () => "Du",
  hasNothingToAdd: (bot) => `dem, was ${bot} geschrieben hat, habe ich nichts hinzuzufügen.`,
  model: (id, effort = "default") => `diese Antwort kommt von ${code(id)}, mit dem Aufwand ${code(effort)}.`,
  repeats: () => "ich wiederhole mich, bis mich jemand anhält.",
  notes: ({ summary, decisions, actions }) =>
    `das sind die Notizen, in den Worten der Besprechung.\n\n**Zusammenfassung**\n\n${bullets(summary)}\n\n**Beschlüsse**\n\n${bullets(orNone(decisions, "Keine bemerkt"))}\n\n**Aufgaben**\n\n${bullets(orNone(actions, "Keine bemerkt"))}\n\nSoll etwas davon an jemanden gehen?`,
  heardNothing: () => "die Mitschrift ist leer, also gibt es nichts zu notieren.",
  call: (said) =>
    said.length > 0
      ? `ich habe unser Gespräch gelesen. Das hast du gesagt:\n\n${bullets(said)}\n\nSag mir hier, was davon ich tun soll.`
      : "ich habe unser Gespräch gelesen, aber von dir nichts darin gehört.",
  recording: (descriptions) =>
    descriptions.length > 0
      ? `das kam mit der Aufnahme:\n\n${descriptions.map(quote).join("\n\n")}`
      : "mir wurde keine Aufnahme beschrieben. Häng eine an und frag noch einmal.",
  leavesIt: () => "gut, ich habe alles gelassen, wie es war.",
  receivedFiles: (files) => `ich habe ${list(files, "und")} bekommen.`,
  leftOut: (lines) => `${list(lines, "und")} habe ich ausgelassen, weil ich es nicht verstanden habe.`,
  puzzled: (example) =>
    `ich bin nur ein kleiner Agent und habe das nicht verstanden. Versuch es zum Beispiel so:\n\n${block(example)}\n\n„help“ zeigt alles, was ich kann.`,
  summary: (requests, tools) =>
    `Bisher ${tools === 1 ? "wurde 1 Werkzeug" : `wurden ${tools} Werkzeuge`} für diese Bitten benutzt:\n\n${bullets(requests)}`,
};

export const VOICES = { en: english, de: german } as const;

const SHOWN_LINES = 20;

function webhookCommand(address: string): string {
  return `curl ${address} --json '{"task": "say: Hello"}'`;
}

/** A fenced block with the first lines of a text. */
function excerpt(text: string): string {
  const lines = text.split("\n");
  const more = lines.length - SHOWN_LINES;
  return block(more > 0 ? [...lines.slice(0, SHOWN_LINES), `… +${more}`].join("\n") : text);
}

function block(text: string): string {
  const fence = "`".repeat(Math.max(3, 1 + longestRun(text)));
  return `${fence}\n${text}\n${fence}`;
}

/** Formats an error. Multi-line output is cut to its last lines, where the cause usually is. */
function because(reason: string): string {
  return reason.includes("\n") ? `:\n\n${block(reason.split("\n").slice(-SHOWN_LINES).join("\n"))}` : `: ${reason}`;
}

export function code(text: string): string {
  const mark = "`".repeat(longestRun(text) + 1);
  const blank = /^`|`$/.test(text) ? " " : "";
  return `${mark}${blank}${text.replace(/\s+/g, " ")}${blank}${mark}`;
}

function longestRun(text: string): number {
  return (text.match(/`+/g) ?? []).reduce((longest, run) => Math.max(longest, run.length), 0);
}

function quote(text: string): string {
  return text.replace(/^/gm, "> ");
}

function orNone(texts: readonly string[], none: string): readonly string[] {
  return texts.length > 0 ? texts : [none];
}

function bullets(texts: readonly string[]): string {
  return texts.map((text) => `- ${text}`).join("\n");
}

function list(texts: readonly string[], and = "and"): string {
  const quoted = texts.map((text) => `“${text}”`);
  return quoted.length < 2 ? quoted.join("") : `${quoted.slice(0, -1).join(", ")} ${and} ${quoted.at(-1)}`;
}
