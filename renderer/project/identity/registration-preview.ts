/** What the header shows of a project while it is being registered. */
export type RegistrationPreview = {
  title: string;
  /** Address of the chosen picture. */
  logoUrl?: string;
};
