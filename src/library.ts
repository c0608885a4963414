/*
 * What the apps of the House's staff, partners and agents load from this code base; no page of ours needs it. Their pages
 * bring the look (`ui/styles/look.css`), and one `CallPlace`, where every call shows that is started in them.
 */

// What the listings and the messages keep for a member goes with the session there, too.
import "./listings/atStart";
import "./messaging/atStart";

export { AttachmentChips } from "./chat/attachments/AttachmentChips";
export { CameraModal } from "./chat/attachments/CameraModal";
export * from "./chat/deskPrompts/deskPromptTexts";
export * from "./chat/deskPrompts/routeSpecialists";
export * from "./chat/deskPrompts/sanitizeProse";
export type { ChatExportRow } from "./chat/exports/chatTranscript";
export { exportChatDOC, exportChatPDF } from "./chat/exports/transcriptDownloads";
export { saveChatToVault } from "./chat/exports/transcriptFiling";
export { accumulateConversationFilters, type ListingSearchFilter } from "./chat/intents/listingFilters";
export { scrollChatToText } from "./chat/markdown/scrollChatToText";
export { supersedeChatTurn } from "./chat/memory/chatTurns";
export { IMPORT_RULES, MAIL_RULES } from "./chat/prompts/conductRules";
export * from "./chat/prompts/roleCalibration";
export { type QuestionTurn, questionContextTurns } from "./chat/questions/questionHistory";
export { type CorporateDeskConfig, useCorporateDeskConfig } from "./corporate/corporateDesks";
export { CorporateAmendComposer } from "./corporate/officer/CorporateAmendComposer";
export { CorporateQuoteComposer } from "./corporate/officer/CorporateQuoteComposer";
export { InventoryGroupFilterBar } from "./inventory/badges/InventoryGroupFilterBar";
export { inventoryItemRef } from "./inventory/book/inventoryItem";
export { ImportProgressIndicator } from "./inventory/intake/ImportProgressIndicator";
export { IntakeStatusBadge } from "./inventory/intake/IntakeStatusBadge";
export { IntakeStatusBanner } from "./inventory/intake/IntakeStatusBanner";
export * from "./inventory/intake/intakeStatus";
export { LandOpportunityModal } from "./inventory/landIntake/LandOpportunityModal";
export { UploadLandDocuments } from "./inventory/landIntake/UploadLandDocuments";
export { ImportCard } from "./inventory/linkImport/ImportCard";
export { ImportFoundFields, ImportQuestion, ImportStateNotice } from "./inventory/linkImport/ImportCardParts";
export * from "./inventory/linkImport/importAnswers";
export * from "./inventory/linkImport/importConsole";
export * from "./inventory/provenance/inventoryFilter";
export { ImportReceipt } from "./inventory/receipts/ImportReceipt";
export * from "./inventory/receipts/uploadReceipt";
export { ListingsPanel } from "./listings/panel/ListingsPanel";
export { PropertyDossierShell, type PropertyDossierShellProps } from "./listings/sharedDossier/PropertyDossierShell";
export { CommercialSpecsSummary } from "./listings/subtypes/CommercialSpecsSummary";
export { IntegerField, MandateField, SelectField } from "./mandates/records/mandateFields";
export { CallPlace } from "./meetings/launch/CallPlace";
export { FloatingMeetingButton } from "./meetings/launch/FloatingMeetingButton";
export { VideoRoomModal } from "./meetings/launch/VideoRoomModal";
export { PortalMessages } from "./messaging/screen/PortalMessages";
export { ContractAcceptance } from "./session/contracts/ContractAcceptance";
export { ContractList } from "./session/contracts/ContractList";
export { ContractView } from "./session/contracts/ContractView";
export * from "./session/contracts/contractRecords";
export { PendingText } from "./session/contracts/PendingText";
export { adminAssistAccountRecovery, logoutSessionApi } from "./session/identity/accountSecurityCalls";
export { isSeatBlocked } from "./session/seatSwitchGuard";
export { getStoredToken, type SessionToken } from "./session/sessionStore";
export { fileNameFrom, type HandedDocument, openServerDocument } from "./ui/files/serverDocument";
export { parseAedToMinor } from "./ui/formats/moneyText";
export { InstallPhoneBanner } from "./ui/install/InstallAppBanner";
export * from "./ui/styles/libraryTheme";
export { PORTAL_FONTS } from "./ui/styles/palette";
export { type ChatAttachment, MAX_FOLDER_FILES } from "./vault/attachmentRecords";
export { type DocApi, makeDocApi } from "./vault/documents/documentsClient";
export { readFilesAsAttachments } from "./vault/filing/pickedFiles";
export {
  fetchProgressiveMediaBlob,
  type ProgressiveMediaEntry,
  type ProgressiveMediaOptions,
} from "./vault/media/progressiveMedia";
export { type ProgressiveMediaListOptions, useProgressiveMedia } from "./vault/media/useProgressiveMedia";
export {
  type AttachmentUploadOptions,
  fileAttachmentsToVault,
  type VaultAttachmentReceipt,
} from "./vault/upload/attachmentUpload";
export {
  type TransferOptions,
  type UploadOptions,
  uploadDeskVaultFile,
  uploadWorkspaceDoc,
  type VaultUploadResult,
} from "./vault/upload/workspaceUpload";
export { OpenItemsStrip } from "./workspace/openItems/OpenItemsStrip";
export * from "./workspace/openItems/openItemId";
export * from "./workspace/openItems/openPanels";
export * from "./workspace/openItems/panelLabels";
export { clearWorkspaceOpenItemsCache, useWorkspaceOpenItems } from "./workspace/openItems/useWorkspaceOpenItems";
