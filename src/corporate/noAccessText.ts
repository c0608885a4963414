/** What the member reads wherever the House doesn't show them the Private Office. */
export const CORPORATE_NO_ACCESS_TEXT = "This area is not enabled for your account — ask the House.";
