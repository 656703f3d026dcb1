import type { MessageTable } from "../en";

export const approvalMode = {
  "approvalMode.ask.label": "承認を求める",
  "approvalMode.ask.chip": "確認",
  "approvalMode.ask.desc": "コマンドとファイルの変更に承認を求めます",
  "approvalMode.edits.label": "編集を自動で許可",
  "approvalMode.edits.chip": "編集",
  "approvalMode.edits.desc": "ファイルの編集を自動で承認します。ほかの操作には承認が必要な場合があります",
  "approvalMode.auto.label": "自動で承認",
  "approvalMode.auto.chip": "自動",
  "approvalMode.auto.desc": "プロバイダーの自動審査を使い、通常の操作は承認し、それ以外は確認します",
  "approvalMode.full.label": "フルアクセス",
  "approvalMode.full.chip": "フルアクセス",
  "approvalMode.full.desc": "コンピューターへの完全なアクセス（リスクが高くなります）",
  "approvalMode.custom.label": "カスタム（config.toml）",
  "approvalMode.custom.chip": "カスタム",
  "approvalMode.custom.desc": "config.toml で定義した権限を使います",
  "approvalMode.antigravity.label": "自動（フルアクセス）",
  "approvalMode.antigravity.desc":
    "コマンド、編集、コンピューターの操作を含め、このボットのツールのリクエストを自動で承認します。自動審査は行いません。",
  "approvalMode.noNativeReview": "このプロバイダーには自動審査がないため、「確認」と同じ動作になります",
  "approvalMode.triggerAria": "{provider} の承認レベル：{mode}",
  "approvalMode.busy": "承認レベルを変更する前に、このボットのターンを停止してください",
  "approvalMode.threadTrustedNotice": "フルアクセスはこのスレッドだけに適用されます。",
  "approvalMode.menuAria": "{provider} の承認モード",
  "approvalMode.question": "{provider} の操作をどのように承認しますか？",
  "approvalMode.learnMore": "詳細",
  "approvalMode.customLocalOnly": "カスタム権限を変更できるのは、パッケージ版のデスクトップアプリだけです",
  "approvalMode.customLocalOnlyDot": "カスタム権限を変更できるのは、パッケージ版のデスクトップアプリだけです。",
  "approvalMode.antigravityLocalOnly":
    "自動（フルアクセス）は、ローカルのパッケージ版デスクトップアプリで利用できます。",
  "approvalMode.trustedLocalOnly": "フルアクセスとカスタムは、パッケージ版のデスクトップアプリで利用できます。",
  "approvalMode.thisPc":
    "この PC では、フォルダーのメニューで「Ask before each action」をオンにしない限り、ボットは確認せずに操作します。",
} satisfies MessageTable;
