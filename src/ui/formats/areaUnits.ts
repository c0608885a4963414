/** Square feet in a square metre. */
export const SQFT_PER_SQM = 10.7639104167;
