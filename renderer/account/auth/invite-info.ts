/** The invitation that a user is about to accept. */
export interface InviteInfo {
  resultCode: string
  /** To a team market, or else to the workspace of an enterprise. */
  inviteType: string
  deptName: string
  marketName: string
  inviterName: string
}
