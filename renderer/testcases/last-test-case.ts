/** The test case that the last form or page was about, for the list that takes its place; empty for none. */
export const lastTestCase = { id: '' };
