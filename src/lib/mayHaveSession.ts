/** Whether somebody may be signed in here. A phone can't say without a moment's look into its store. */
export const mayHaveSession = () => true
