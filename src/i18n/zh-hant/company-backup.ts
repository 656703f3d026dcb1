import type { MessageTable } from "../en";

export const companyBackup = {
  "companyBackup.title": "公司雲端備份",
  "companyBackup.account": "{organization} · {email}",
  "companyBackup.managedScope":
    "你的快照只供你登入的公司帳號使用，並可在你所有已連線的電腦上取用。其他成員無法還原。除非你啟用，否則自動備份是關閉的。",
  "companyBackup.managedEncryption":
    "不需要備份密碼。封存檔會保持加密，加密金鑰由備份服務保護。這是由服務管理的加密，不是端對端加密。",
  "companyBackup.managedUploadWarning":
    "要將目前這個工作區的加密副本上傳到你的 {organization} 帳號（{email}）嗎？其中可能包含個人對話和檔案。只有在你希望將這個工作區儲存在那裡時，才繼續。",
  "companyBackup.managedPrivacy":
    "聊天、草稿和使用者檔案不會自動遮蔽敏感資訊，其中可能含有貼上的機密。請只備份你願意儲存在這項服務中的資料。",
  "companyBackup.daily": "每日備份",
  "companyBackup.enableSchedule": "啟用每日備份",
  "companyBackup.scheduleHelp": "在這個軟體的視窗開啟期間，每天一次。工作區忙碌時會等待；錯過的日子不會補做備份。",
  "companyBackup.scheduleWarning":
    "從 24 小時後開始，自動將目前這個工作區的加密副本上傳到你的 {organization} 帳號（{email}）。這包含今後的變更，也可能包含個人對話和檔案。這不會另外建立工作專用的工作區。",
  "companyBackup.schedulePassword": "每日備份的密碼",
  "companyBackup.included": "包含和不包含哪些內容？",
  "companyBackup.scheduleConsent": "我希望每天將這個工作區（包括其中今後可能含有的個人資料）備份到這個公司帳號。",
  "companyBackup.scheduleFailed": "無法儲存每日備份設定。請解鎖系統鑰匙圈並檢查公司連線，然後再試一次。",
  "companyBackup.nextBackup": "下次嘗試：{date}",
  "companyBackup.lastScheduledBackup": "上次排程備份：{date}",
  "companyBackup.create": "備份這個工作區",
  "companyBackup.restore": "還原這份備份",
  "companyBackup.delete": "刪除雲端備份",
  "companyBackup.refresh": "重新整理雲端備份",
  "companyBackup.cancel": "取消",
  "companyBackup.cancelTransfer": "取消傳輸",
  "companyBackup.loading": "正在載入你的雲端備份…",
  "companyBackup.working": "正在處理你的雲端備份…",
  "companyBackup.loadFailed": "無法載入雲端備份。請檢查公司連線，然後重新整理。",
  "companyBackup.actionFailed": "這項備份作業無法完成。請檢查密碼、可用磁碟空間和公司連線，然後再試一次。",
  "companyBackup.restoreFailed":
    "無法確認取代作業。請先檢查本機備份狀態再試一次；如果取代已準備就緒，請完全結束並重新開啟軟體。",
  "companyBackup.quota": "已使用或保留 {used} / {total} · 成功備份後最多保留 {count} 個快照。",
  "companyBackup.pending": "{count} 個未完成的上傳或清理。只有已完成並經過驗證的快照才能還原。",
  "companyBackup.empty": "還沒有已完成的雲端備份。",
  "companyBackup.unknownDate": "沒有日期資訊",
  "companyBackup.uploadWarning":
    "要將這個工作區的加密副本上傳到你的 {organization} 帳號（{email}）嗎？其中可能包含個人對話和檔案。",
  "companyBackup.previewHelp":
    "請先下載、檢查並預覽這份加密備份。在你檢視預覽並輸入 REPLACE 之前，目前的工作區不會被取代。",
  "companyBackup.deleteWarning":
    "只會永久刪除上方顯示的雲端封存檔。你目前的工作區和其他快照維持不變。這份雲端副本無法復原。",
  "companyBackup.confirmDelete": "輸入 DELETE 以確認",
  "companyBackup.progress": "備份傳輸進度",
  "companyBackup.transferred": "{done} / {total}",
  "companyBackup.scheduleStatus.off": "已關閉，不會排程上傳。",
  "companyBackup.scheduleStatus.waiting": "已開啟，等待下一次備份。",
  "companyBackup.scheduleStatus.running": "正在建立今天的加密備份…",
  "companyBackup.scheduleStatus.paused": "正在等待本機工作區和公司連線就緒。",
  "companyBackup.scheduleStatus.error": "上次嘗試未完成。你現有的備份沒有改變。",
  "companyBackup.phase.exporting": "正在建立加密備份…",
  "companyBackup.phase.reading": "正在檢查加密備份…",
  "companyBackup.phase.uploading": "正在上傳加密備份…",
  "companyBackup.phase.completing": "正在完成雲端備份…",
  "companyBackup.phase.downloading": "正在下載加密備份…",
  "companyBackup.phase.validating": "正在檢查下載的備份…",
  "companyBackup.phase.preparing": "正在準備備份預覽…",
  "companyBackup.phase.ready": "備份傳輸完成。",
} satisfies MessageTable;
