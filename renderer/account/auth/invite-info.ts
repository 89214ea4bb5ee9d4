/** The invitation that a user is about to accept. */
export interface InviteInfo {
  resultCode: string
  /**
   * `market` if the user is invited to a team market. Otherwise, the user is invited to the workspace of an
   * enterprise.
   */
  inviteType: string
  deptName: string
  marketName: string
  inviterName: string
}
