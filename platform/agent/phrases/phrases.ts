import type { MeetingNotes } from "../spoken";

/**
 * All of the agent's own sentences, implemented once per language. They start in lower case so that they can follow the
 * user's name and a comma; the turn capitalises one that starts a reply.
 */
export interface Phrases {
  introduction(examples: readonly string[]): string;
  help(): string;
  workspace(listing: string): string;
  emptyWorkspace(): string;
  askName(): string;
  setUpTips(): string;
  startsRequests(requests: string): string;
  thoughtForSeconds(seconds: number): string;
  failed(reason: string): string;
  commandPrinted(command: string, output: string): string;
  wroteFile(file: string): string;
  fileContains(file: string, text: string): string;
  changedFile(file: string): string;
  deleted(path: string): string;
  listedFolder(folder: string, entries: number): string;
  foundText(text: string, lines: string): string;
  foundNothing(text: string): string;
  foundNoFile(pattern: string): string;
  browsed(address: string, screenshot: string): string;
  liveTour(message: string): string;
  sentMessage(receiver: string): string;
  answered(question: string, answer: string): string;
  unanswered(question: string): string;
  finishedPlan(items: number): string;
  stoppedPlan(done: number, items: number, next: string): string;
  didNotWork(items: readonly string[]): string;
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
  /** Says that the platform delivers neither Slack messages nor text messages. */
  cannotSendReport(): string;
  reportedBefore(report: string): string;
  brief(brief: Brief): string;
  askPurpose(): string;
  isSetUp(): string;
  undidSetup(): string;
  undidChange(file: string): string;
  hasNothingToUndo(): string;
  showed(title: string): string;
  serves(folder: string, address: string): string;
  /** Says that a web server runs on the user's own computer. */
  servesHere(folder: string, address: string): string;
  deployedFolder(folder: string, address: string): string;
  /** Says that a marketplace item was installed. `files` are Markdown links. */
  installedItem(item: string, files: readonly string[], secrets: readonly string[]): string;
  isReady(template: string): string;
  readPage(title: string, beginning: string): string;
  searched(text: string, results: string): string;
  calledTool(tool: string, isApp: boolean): string;
  isNotJson(text: string): string;
  needsThisPc(): string;
  needsCloud(): string;
  startedCommand(command: string): string;
  stoppedCommand(command: string): string;
  listedDownloads(downloads: readonly string[]): string;
  sawPage(title: string, controls: readonly string[]): string;
  heardPage(messages: string): string;
  tookScreenshot(): string;
  endedJob(status: string, message: string): string;
  needsApp(app: string): string;
  hasConnected(app: string): string;
  appNotes(app: string, notes: readonly string[]): string;
  handedOver(bot: string): string;
  missedMessages(lines: readonly string[]): string;
  /** The label for the user in a list of messages. */
  userLabel(): string;
  hasNothingToAdd(bot: string): string;
  repeatsItself(): string;
  usesModel(id: string, effort: string | undefined): string;
  meetingNotes(notes: MeetingNotes): string;
  heardNothing(): string;
  callSummary(said: readonly string[]): string;
  recordingSummary(descriptions: readonly string[]): string;
  leftUnchanged(): string;
  receivedFiles(files: readonly string[]): string;
  leftOut(lines: readonly string[]): string;
  understoodNothing(example: string): string;
  summary(requests: readonly string[], tools: number): string;
}

interface Brief {
  readonly happened: readonly string[];
  readonly planned: readonly string[];
  readonly needsUser: readonly string[];
}
