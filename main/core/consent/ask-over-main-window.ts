/** A question about something that cannot be undone; refusing it is what Enter and Escape do. */
type Question = {
  title: string;
  message: string;
  detail: string;
  refuse: string;
  accept: string;
  /** Takes the question back, which refuses it. */
  signal: AbortSignal;
};

/** Whether the user accepts. Without a main window nobody is asked, and the answer is no. */
export type AskOverMainWindow = (question: Question) => Promise<boolean>;
