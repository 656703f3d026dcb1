import type { MessageTable } from "../en";

export const organization = {
  "organization.additive":
    "会社のモデルは、今ある個人用とローカルのモデルに追加されます。これまでのモデルとアカウントは引き続き使えます。",
  "organization.privacy":
    "接続しても、チャットの履歴はアップロードされません。会社のモデルへのリクエストは、組織のゲートウェイを通ります。",
  "organization.zoravarOnly": "組織には、このコンピューターのデスクトップアプリから接続してください。",
  "organization.loading": "組織の接続を読み込んでいます…",
  "organization.loadFailed": "組織の接続を読み込めませんでした。［更新］をお試しください。",
  "organization.actionFailed": "この操作を完了できませんでした。接続を更新して、もう一度お試しください。",
  "organization.signInHelp": "仕事用のメールアドレスを使い、ブラウザーで安全にサインインしてください。",
  "organization.address": "独自の管理ポータルの URL",
  "organization.signIn": "組織のアカウントでサインイン",
  "organization.working": "ブラウザーを開いています…",
  "organization.advanced": "詳細設定",
  "organization.advancedHelp": "独自のアドレスは、組織から指定された場合だけ使ってください。",
  "organization.browserConsent":
    "ブラウザーでサインインを完了してください。終わると、Orvane Zoravar が自動で接続します。",
  "organization.customSignIn": "独自の管理ポータルにサインイン",
  "organization.securityDetails": "セキュリティの詳細",
  "organization.securityDetailsHelp": "このコードを、ブラウザーに表示されたコードと見比べることができます。",
  "organization.code": "確認コード",
  "organization.cancel": "サインインをキャンセル",
  "organization.reauth":
    "会社のアクセスには、もう一度サインインが必要です。下で接続を解除してから、サインインし直してください。個人用とローカルのモデルは引き続き使えます。",
  "organization.modelHelp":
    "組織のアクセスを使うには、モデルの選択で会社の項目を選んでください。会社のモデルへのアクセスは、組織が管理しています。",
  "organization.managedEngine":
    "この会社の接続は、組織が管理しています。更新や接続の解除は、［設定］→［組織］で行ってください。個人のプロバイダーのアカウントは別に管理されます。",
  "organization.engineUnavailable":
    "会社のアクセスを利用できません。組織の接続と、対応する個人用エンジンがインストールされているかを確認してください。ここで個人のアカウントにサインインしないでください。",
  "organization.modelCount": "承認済みのモデル：{count}",
  "organization.notConfigured": "未設定",
  "organization.noModels": "利用できる会社のモデルはまだありません。アクセスの設定を組織の管理者に依頼してください。",
  "organization.disconnectTitle": "組織との接続を解除しますか？",
  "organization.disconnectWarning":
    "このコンピューターから会社のアクセスを削除し、実行中の会社のターンを停止します。チャット、個人のアカウント、ローカルのモデルは残ります。会社のターンが個人への請求に切り替わることはありません。",
  "organization.keepConnection": "接続を維持",
  "organization.disconnectConfirm": "組織との接続を解除",
  "organization.disconnect": "接続を解除…",
  "organization.refresh": "更新",
  "organization.unavailable": "組織のアクセスは現在利用できません。個人用とローカルのモデルは変わりません。",
  "organization.expires": "有効期限：{date}",
} satisfies MessageTable;
