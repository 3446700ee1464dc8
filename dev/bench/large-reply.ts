const testCase = { title: 'Signs in with an expired password', steps: ['Open', 'Enter'], isDone: false };

/** A reply of five megabytes, of the kind that a list of test cases gives. */
export const fiveMegabytes = JSON.stringify({
  code: 200,
  data: Array.from({ length: 48_000 }, (_, id) => ({ id: `tc_${id}`, ...testCase })),
});
