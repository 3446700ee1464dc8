/** The test case that the last form was about, for the list that takes the form's place; empty for none. */
export const editedTestCase = { id: '' };
