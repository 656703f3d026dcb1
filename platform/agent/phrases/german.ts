import { codeBlock } from "@shared/values/code-block";
import { FIRST_FILE, SET_UP_EXAMPLES, webhookCommand } from "./examples";
import { bullets, excerpt, formatReason, inlineCode, quote, quotedList, withPlaceholder } from "./markdown";
import type { Phrases } from "./phrases";

export const german: Phrases = {
  introduction: (examples) =>
    `hallo! Ich bin der kleine Agent der lokalen Plattform: Hinter mir steht kein Sprachmodell, aber meine Werkzeuge sind echt. Probier eine dieser Zeilen, oder schreib „help“ für die ganze Liste:\n\n${codeBlock(examples.join("\n"))}`,
  help: () =>
    "Diese Sätze verstehe ich. Eine Nachricht kann mehrere enthalten, einen pro Zeile, und eine Zeile, die mit + beginnt, läuft gleichzeitig mit der davor.",
  workspace: (listing) => `das liegt in meinem Arbeitsordner:\n\n${excerpt(listing)}`,
  emptyWorkspace: () =>
    `mein Arbeitsordner ${inlineCode("/workspace")} ist noch leer. Häng eine Datei an, oder lass mich eine anlegen:\n\n${codeBlock(FIRST_FILE)}`,
  askName: () => "Wie soll ich dich nennen?",
  setUpTips: () =>
    `Vor jeder Antwort lese ich mein Gedächtnis. Diese Zeilen ändern, wie ich antworte:\n\n${codeBlock(SET_UP_EXAMPLES)}`,
  startsRequests: (requests) =>
    `„${requests}“ ist gefragt. Mal sehen, was ich dafür tun kann, einen Schritt nach dem anderen.`,
  thoughtForSeconds: (seconds) => `ich habe ${seconds === 1 ? "1 Sekunde" : `${seconds} Sekunden`} lang nachgedacht.`,
  failed: (reason) => `das hat nicht geklappt${formatReason(reason)}`,
  commandPrinted: (command, output) =>
    output
      ? `${inlineCode(command)} hat das ausgegeben:\n\n${excerpt(output)}`
      : `${inlineCode(command)} lief und gab nichts aus.`,
  wroteFile: (file) => `ich habe ${file} geschrieben.`,
  fileContains: (file, text) => `in ${file} steht:\n\n${excerpt(text)}`,
  changedFile: (file) => `ich habe ${file} geändert.`,
  deleted: (path) => `${inlineCode(path)} ist gelöscht.`,
  listedFolder: (folder, entries) =>
    `in ${inlineCode(folder)} ${entries === 1 ? "liegt 1 Eintrag" : `liegen ${entries} Einträge`}.`,
  foundText: (text, lines) => `${inlineCode(text)} steht hier:\n\n${excerpt(lines)}`,
  foundNothing: (text) => `${inlineCode(text)} steht in keiner Datei.`,
  foundNoFile: (pattern) => `keine Datei passt zu ${inlineCode(pattern)}.`,
  browsed: (address, screenshot) =>
    `ich habe ${inlineCode(address)} besucht und ein Bildschirmfoto gemacht: ${screenshot}`,
  liveTour: (message) =>
    `Fünf Fenster siehst du, wenn du den Tab „Live“ meines Computers öffnest und dies sendest:\n\n${codeBlock(message)}`,
  sentMessage: (receiver) =>
    `ich habe es an ${receiver} geschickt. Die lokale Plattform hebt solche Nachrichten im Postausgang auf.`,
  answered: (question, answer) => `du hast auf „${question}“ geantwortet: ${answer}`,
  unanswered: (question) => `du hast „${question}“ offen gelassen, also mache ich ohne Antwort weiter.`,
  finishedPlan: (items) =>
    `der Plan ist fertig, ${items === 1 ? "mit seinem 1 Schritt" : `mit allen ${items} Schritten`}.`,
  stoppedPlan: (done, items, next) =>
    `ich habe nach ${done} von ${items} Schritten aufgehört. Als Nächstes käme „${next}“.`,
  didNotWork: (items) => `Das hat nicht geklappt: ${quotedList(items, "und")}.`,
  onlyTicked: (items) => `${quotedList(items, "und")} habe ich nur abgehakt, denn das kann ich nicht.`,
  hasNoPlan: () => "es gibt keinen offenen Plan, mit dem ich weitermachen könnte.",
  remembers: (text) => `ich merke mir das: „${text}“`,
  forgot: (text) => `ich habe das vergessen: „${text}“`,
  neverKnew: (text) => (text ? `über „${text}“ weiß ich nichts.` : "ich weiß nichts, was ich vergessen könnte."),
  hasSkills: (names) =>
    names.length > 0 ? `das sind meine Skills:\n\n${bullets(names.map(inlineCode))}` : "ich habe keine Skills.",
  followsSkill: (name, text) => `im Skill ${inlineCode(name)} steht:\n\n${quote(text)}`,
  savedSkill: (name, version) =>
    `ich habe ${inlineCode(name)} als Version ${version} in deiner Skill-Bibliothek gespeichert. Installier ihn in den Einstellungen eines Bots unter Skills.`,
  hasNothingToSave: () => "es gibt keine frühere Bitte, die ich als Skill speichern könnte.",
  runsDaily: (time) => `das mache ich jeden Tag um ${time}. Ändern kannst du es unter Automations.`,
  runsIn: (minutes) => `das mache ich in ${minutes === 1 ? "einer Minute" : `${minutes} Minuten`}.`,
  addedWebhook: (name, address) =>
    `der Webhook „${name}“ hört auf diese Adresse. Halte sie geheim. Jede JSON-Anfrage beginnt einen Thread, zum Beispiel:\n\n${codeBlock(webhookCommand(address))}`,
  cannotLookAfter: (responsibility) =>
    `um „${responsibility}“ kann ich mich nicht selbst kümmern, also hat sich nichts geändert.`,
  cannotSendReport: () =>
    "Ich konnte dir keine SMS und keine Slack-Nachricht schicken: Die lokale Plattform stellt sie nicht zu.",
  reportedBefore: (report) => `beim letzten Mal habe ich berichtet:\n\n${quote(report)}`,
  brief: ({ happened, planned, needsUser }) =>
    [
      happened.length > 0
        ? `seit gestern habe ich ${quotedList(happened, "und")} erledigt.`
        : "seit gestern ist nichts gelaufen.",
      planned.length > 0 ? `Heute noch:\n\n${bullets(planned)}` : "Für heute ist nichts mehr geplant.",
      needsUser.length > 0 ? `Das braucht dich:\n\n${bullets(needsUser)}` : "Nichts braucht dich.",
    ].join("\n\n"),
  askPurpose: () => "Wofür bin ich da?",
  isSetUp: () =>
    "ich habe deine Antworten in meine Beschreibung und meine Anweisungen geschrieben. Sie gelten ab deiner nächsten Nachricht.",
  undidSetup: () => "meine Einrichtung ist wieder wie vorher.",
  undidChange: (file) => `${file} ist wieder wie vorher.`,
  hasNothingToUndo: () => "es gibt keine Änderung von mir, die ich zurücknehmen könnte.",
  showed: (title) => `hier ist ${title}.`,
  serves: (folder, address) => `${inlineCode(folder)} ist auf meinem Computer unter ${inlineCode(address)} erreichbar.`,
  servesHere: (folder, address) => `${inlineCode(folder)} ist auf deinem Computer unter ${address} erreichbar.`,
  installedItem: (item, files, secrets) =>
    [
      `${item} ist jetzt dabei, mit diesen Dateien:\n\n${bullets(files)}`,
      ...(secrets.length > 0
        ? [
            `Dafür brauche ich noch ${secrets.map(inlineCode).join(", ")}: als Secret in meinen Einstellungen, nicht hier im Chat.`,
          ]
        : []),
    ].join("\n\n"),
  isReady: (template) => `Ich bin als „${template}“ eingerichtet. Was ich noch von dir brauche, steht oben.`,
  deployedFolder: (folder, address) =>
    `${inlineCode(folder)} ist online: ${address}. Unter „Deployments“ kannst du die Website verwalten.`,
  readPage: (title, beginning) => `„${title}“ beginnt so:\n\n${quote(beginning)}`,
  searched: (text, results) =>
    results
      ? `das habe ich über „${text}“ gefunden:\n\n${results}`
      : `über „${text}“ habe ich nichts gefunden. Mein Netz ist klein.`,
  calledTool: (tool, isApp) =>
    isApp
      ? `${inlineCode(tool)} hat mit dem geantwortet, was ich ihm gab: Auf der lokalen Plattform steht keine App dahinter.`
      : `${inlineCode(tool)} ist fertig.`,
  isNotJson: (text) => `das ist kein JSON-Objekt: ${inlineCode(text)}`,
  needsCloud: () =>
    "das kann ich nur mit den Dateien meines Cloud-Computers, und dieser Thread arbeitet auf deinem. Wähl dafür über dem Nachrichtenfeld „Cloud“.",
  needsThisPc: () =>
    "das kann ich nur auf deinem eigenen Computer. Wähl über dem Nachrichtenfeld „Dieser PC“ und frag dann noch einmal.",
  startedCommand: (command) => `${inlineCode(command)} läuft. „show its output“ zeigt, was es ausgegeben hat.`,
  stoppedCommand: (command) => `${inlineCode(command)} ist beendet.`,
  listedDownloads: (downloads) => `das sind die Downloads des Browsers:\n\n${bullets(downloads.map(inlineCode))}`,
  sawPage: (title, controls) =>
    controls.length > 0
      ? `„${title}“ ist offen. Ich sehe:\n\n${excerpt(controls.join("\n"))}`
      : `„${title}“ ist offen.`,
  heardPage: (messages) => `die Seite meldet: „${messages}“`,
  tookScreenshot: () => "das sehe ich gerade. Öffne das Bild, um es zu vergrößern.",
  endedJob: (status, message) =>
    `der schnelle Modus endete mit ${inlineCode(status)}${formatReason(message || "ohne Begründung")}`,
  needsApp: (app) => `dafür brauche ich ${app}. Verbinde es und sag mir dann, dass ich weitermachen soll.`,
  hasConnected: (app) => `danke, dann ist ${app} wohl verbunden.`,
  appNotes: (app, notes) =>
    notes.length > 0 ? `${app} enthält diese Notizen:\n\n${bullets(notes)}` : `${app} enthält noch keine Notizen.`,
  handedOver: (bot) => `ich habe es an @${bot} weitergegeben.`,
  missedMessages: (lines) =>
    lines.length > 0 ? `das hatte ich verpasst:\n\n${bullets(lines)}` : "ich hatte nichts verpasst.",
  userLabel: () => "Du",
  hasNothingToAdd: (bot) => `dem, was ${bot} geschrieben hat, habe ich nichts hinzuzufügen.`,
  usesModel: (id, effort = "default") =>
    `diese Antwort kommt von ${inlineCode(id)}, mit dem Aufwand ${inlineCode(effort)}.`,
  repeatsItself: () => "ich wiederhole mich, bis mich jemand anhält.",
  meetingNotes: ({ summary, decisions, actions }) =>
    `das sind die Notizen, in den Worten der Besprechung.\n\n**Zusammenfassung**\n\n${bullets(summary)}\n\n**Beschlüsse**\n\n${bullets(withPlaceholder(decisions, "Keine bemerkt"))}\n\n**Aufgaben**\n\n${bullets(withPlaceholder(actions, "Keine bemerkt"))}\n\nSoll etwas davon an jemanden gehen?`,
  heardNothing: () => "die Mitschrift ist leer, also gibt es nichts zu notieren.",
  callSummary: (said) =>
    said.length > 0
      ? `ich habe unser Gespräch gelesen. Das hast du gesagt:\n\n${bullets(said)}\n\nSag mir hier, was davon ich tun soll.`
      : "ich habe unser Gespräch gelesen, aber von dir nichts darin gehört.",
  recordingSummary: (descriptions) =>
    descriptions.length > 0
      ? `das kam mit der Aufnahme:\n\n${descriptions.map(quote).join("\n\n")}`
      : "mir wurde keine Aufnahme beschrieben. Häng eine an und frag noch einmal.",
  leftUnchanged: () => "gut, ich habe alles gelassen, wie es war.",
  receivedFiles: (files) => `ich habe ${quotedList(files, "und")} bekommen.`,
  leftOut: (lines) => `${quotedList(lines, "und")} habe ich ausgelassen, weil ich es nicht verstanden habe.`,
  understoodNothing: (example) =>
    `ich bin nur ein kleiner Agent und habe das nicht verstanden. Versuch es zum Beispiel so:\n\n${codeBlock(example)}\n\n„help“ zeigt alles, was ich kann.`,
  summary: (requests, tools) =>
    `Bisher ${tools === 1 ? "wurde 1 Werkzeug" : `wurden ${tools} Werkzeuge`} für diese Bitten benutzt:\n\n${bullets(requests)}`,
};
